import type { MarkedOptions } from 'marked';

/**
 * The lexer's options as a component has assembled them. A record stands for one configuration for as long as
 * it lives: whoever changes an option makes a new record.
 */
export interface ParseOptions extends Omit<MarkedOptions, 'walkTokens'> {
  /** Called with each root of a parsed document, or with every token by the asynchronous parse. */
  walkTokens?: ((token: any) => unknown) | null;
}
