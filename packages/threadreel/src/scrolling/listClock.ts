/** Time as a list goes through it. What is asked to run later hands back what calls it off. */
export interface ListClock {
  /** Milliseconds that never run backwards. */
  now(): number;
  nextFrame(run: () => void): () => void;
  after(milliseconds: number, run: () => void): () => void;
}

export const windowClock: ListClock = {
  now: () => performance.now(),
  nextFrame(run) {
    const frame = requestAnimationFrame(run);
    return () => cancelAnimationFrame(frame);
  },
  after(milliseconds, run) {
    const timer = setTimeout(run, milliseconds);
    return () => clearTimeout(timer);
  }
};

/** Work for the next frame, done once however often it was asked for. */
export class FrameTask {
  private callOff: (() => void) | null = null;

  constructor(
    private readonly clock: ListClock,
    private readonly run: () => void
  ) {}

  get isPending(): boolean {
    return this.callOff !== null;
  }

  request(): void {
    this.callOff ??= this.clock.nextFrame(() => {
      this.callOff = null;
      this.run();
    });
  }

  cancel(): void {
    this.callOff?.();
    this.callOff = null;
  }
}

/** A span of time that each start begins anew. */
export class Countdown {
  private callOff: (() => void) | null = null;

  constructor(
    private readonly clock: ListClock,
    private readonly milliseconds: number,
    private readonly onEnd?: () => void
  ) {}

  get isRunning(): boolean {
    return this.callOff !== null;
  }

  start(): void {
    this.callOff?.();
    this.callOff = this.clock.after(this.milliseconds, () => {
      this.callOff = null;
      this.onEnd?.();
    });
  }

  cancel(): void {
    this.callOff?.();
    this.callOff = null;
  }
}
