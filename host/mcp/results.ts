import { errorMessage } from '../base/logs.ts';

export interface ToolResult extends Record<string, unknown> {
  content: { type: 'text'; text: string }[];
  isError?: true;
}

export const textBlock = (text: string) => ({ type: 'text' as const, text });

export const toolResult = (result: unknown): ToolResult => ({
  content: [textBlock(JSON.stringify(result, null, 2))]
});

export const errorResult = (error: unknown): ToolResult => ({
  isError: true,
  content: [textBlock(errorMessage(error))]
});
