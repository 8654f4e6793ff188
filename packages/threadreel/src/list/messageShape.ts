import type { GetMessageId } from '../measurement/chatMeasurement';

const isSameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);

/** Tells messages apart by identity, so that a replaced one counts as a change though its id is the same. */
export class MessageShapes {
  private readonly messageIdentityTokens = new WeakMap<object, string>();
  private nextMessageIdentityToken = 1;
  private known: { messages: readonly unknown[]; ids: string[]; shape: string } | null = null;

  /** The same text for as long as the same messages stand in the same order. */
  shapeOf<Message>(messages: readonly Message[], getMessageId: GetMessageId<Message>): string {
    const ids = messages.map(getMessageId);
    const { known } = this;
    if (known && isSameList(known.messages, messages) && isSameList(known.ids, ids)) return known.shape;
    const shape = messages
      .map((message, index) => `${this.getMessageIdentityToken(message)}:${ids[index]}|`)
      .join('');
    this.known = { messages: [...messages], ids, shape };
    return shape;
  }

  private getMessageIdentityToken(message: unknown): string {
    if (typeof message !== 'object' || message === null) return `${typeof message}:${String(message)}`;
    const known = this.messageIdentityTokens.get(message);
    if (known) return known;
    const token = String(this.nextMessageIdentityToken++);
    this.messageIdentityTokens.set(message, token);
    return token;
  }
}
