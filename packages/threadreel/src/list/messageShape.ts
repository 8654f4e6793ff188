import type { GetMessageId } from '../measurement/chatMeasurement';

/** Tells messages apart by identity, so that a replaced one counts as a change though its id is the same. */
export class MessageShapes {
  private readonly messageIdentityTokens = new WeakMap<object, string>();
  private nextMessageIdentityToken = 1;

  /** The same text for as long as the same messages stand in the same order. */
  shapeOf<Message>(messages: readonly Message[], getMessageId: GetMessageId<Message>): string {
    let shape = '';
    for (const message of messages)
      shape += `${this.getMessageIdentityToken(message)}:${getMessageId(message)}|`;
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
