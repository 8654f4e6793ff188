import { errorMessage } from '../base/logs.ts';

export interface ToolResult extends Record<string, unknown> {
  content: { type: 'text'; text: string }[];
  isError?: true;
}

/** Strict clients take nothing of a message with half a character in it, as a cut text may have at its end. */
export const wholeCharacters = (text: string) => text.toWellFormed();

export const textBlock = (text: string) => ({ type: 'text' as const, text: wholeCharacters(text) });

export const toolResult = (result: unknown): ToolResult => ({
  content: [textBlock(JSON.stringify(result, null, 2))]
});

export const errorResult = (error: unknown): ToolResult => ({
  isError: true,
  content: [textBlock(errorMessage(error))]
});
