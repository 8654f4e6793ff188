import type { ComponentProps } from 'svelte';
import type ToolResultBlock from '$lib/components/chat/tool-result/ToolResultBlock.svelte';

export type ToolResult = ComponentProps<typeof ToolResultBlock>;
