const PRIMES = [0x9e3779b1, 0x85ebca77, 0xc2b2ae3d, 0x27d4eb2f];

/** A short text that stands for a long one: 128 bits of all its code units, the same for the window's life. */
export function contentKey(text: string): string {
  let [a, b, c, d] = PRIMES;
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index);
    a = b ^ Math.imul(a ^ unit, PRIMES[0]);
    b = c ^ Math.imul(b ^ unit, PRIMES[1]);
    c = d ^ Math.imul(c ^ unit, PRIMES[2]);
    d = a ^ Math.imul(d ^ unit, PRIMES[3]);
  }
  const mix = (lane: number, prime: number) => Math.imul(lane ^ (lane >>> 16), prime);
  return [mix(a, PRIMES[1]), mix(b, PRIMES[2]), mix(c, PRIMES[3]), mix(d, PRIMES[0])]
    .map((lane) => ((lane ^ (lane >>> 15)) >>> 0).toString(36))
    .join('-');
}
