/** Bytes on their way to the client, in the protocol's own forms. */
export class Bytes {
  #buffer = Buffer.allocUnsafe(64 * 1024);
  length = 0;

  #place(size: number): number {
    if (this.length + size > this.#buffer.length) {
      const larger = Buffer.allocUnsafe(2 * (this.length + size));
      this.#buffer.copy(larger, 0, 0, this.length);
      this.#buffer = larger;
    }
    this.length += size;
    return this.length - size;
  }

  u8(...values: number[]): this {
    for (const value of values) {
      const place = this.#place(1);
      this.#buffer[place] = value;
    }
    return this;
  }
  u16(value: number): this {
    const place = this.#place(2);
    this.#buffer.writeUInt16LE(value, place);
    return this;
  }
  i16(value: number): this {
    const place = this.#place(2);
    this.#buffer.writeInt16LE(value, place);
    return this;
  }
  i32(value: number): this {
    const place = this.#place(4);
    this.#buffer.writeInt32LE(value, place);
    return this;
  }
  u32(value: number): this {
    const place = this.#place(4);
    this.#buffer.writeUInt32LE(value, place);
    return this;
  }
  i64(value: bigint): this {
    const place = this.#place(8);
    this.#buffer.writeBigInt64LE(value, place);
    return this;
  }
  f32(value: number): this {
    const place = this.#place(4);
    this.#buffer.writeFloatLE(value, place);
    return this;
  }
  f64(value: number): this {
    const place = this.#place(8);
    this.#buffer.writeDoubleLE(value, place);
    return this;
  }
  /** A whole number of `size` bytes, the lowest first. */
  uint(value: bigint, size: number): this {
    for (let index = 0, rest = value; index < size; index++, rest >>= 8n) this.u8(Number(rest & 255n));
    return this;
  }
  raw(bytes: Uint8Array): this {
    const place = this.#place(bytes.length);
    this.#buffer.set(bytes, place);
    return this;
  }
  chars(text: string): this {
    const place = this.#place(text.length * 2);
    this.#buffer.write(text, place, 'utf16le');
    return this;
  }
  /** A text with its length in one byte. */
  shortText(text: string): this {
    return this.u8(text.length).chars(text);
  }
  /** A text with its length in two bytes. */
  text(text: string): this {
    return this.u16(text.length).chars(text);
  }

  /** A copy of what was written; the next bytes begin anew. */
  take(): Buffer {
    const taken = Buffer.from(this.#buffer.subarray(0, this.length));
    this.length = 0;
    return taken;
  }
}
