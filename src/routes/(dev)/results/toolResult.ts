import type { ComponentProps } from 'svelte';
import type ToolResultBlock from '$lib/components/chat/ToolResultBlock.svelte';

export type ToolResult = ComponentProps<typeof ToolResultBlock>;
