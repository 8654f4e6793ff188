import { Countdown, windowClock, type ListClock } from './listClock';

/**
 * Open for a moment after the list corrected its own position. A scroll event that then lands on either end of the
 * range, without the user's doing, was forced by the layout.
 */
export class ChatLayoutPreservation {
  private readonly countdown: Countdown;

  constructor(timeoutMs = 120, clock: ListClock = windowClock) {
    this.countdown = new Countdown(clock, timeoutMs);
  }

  get isActive(): boolean {
    return this.countdown.isRunning;
  }

  begin(): void {
    this.countdown.start();
  }

  end(): void {
    this.countdown.cancel();
  }

  destroy(): void {
    this.end();
  }
}
