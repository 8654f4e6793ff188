import type { Clock } from '../base/clock.ts';
import { createLog } from '../base/logs.ts';
import type { RequestHandlers, SendToWindow } from '../bridge/channels.ts';
import type { UpdateState } from '../bridge/types.ts';
import type { DesktopShell, Updater, UpdateNotice } from '../desktop/types.ts';

const FIRST_CHECK_MS = 3000;
const CHECK_INTERVAL_MS = 30 * 60 * 1000;

const log = createLog('update');

export interface UpdatesOptions extends Pick<DesktopShell, 'isReplaced' | 'startAnew'> {
  updater: Updater;
  /** The running application's own version. */
  version: string;
  feedUrl: string;
  isDev: boolean;
  send: SendToWindow;
  clock: Clock;
  isQuitting(): boolean;
  /** From now on the host counts as quitting, until the returned function takes that back. */
  announceInstall(): () => void;
}

/** Newer versions of the application: looked for by themselves, loaded and installed when the window asks. */
export interface Updates {
  handlers: Partial<RequestHandlers>;
  /** Arms the timers that look for a new version. */
  startTimers(): void;
  stop(): void;
}

export function createUpdates(options: UpdatesOptions): Updates {
  const { updater, isDev, send, clock, isQuitting, announceInstall } = options;
  let updateState: UpdateState = {
    status: 'idle',
    currentVersion: options.version,
    availableVersion: null,
    downloadPercent: 0,
    error: null
  };
  let stopTimers = () => {};

  function setUpdateState(change: Partial<UpdateState>): UpdateState {
    updateState = { ...updateState, ...change };
    send('update:state', updateState);
    return updateState;
  }

  function take(notice: UpdateNotice): void {
    switch (notice.type) {
      case 'checking':
        log.info('Checking for updates...');
        return void setUpdateState({ status: 'checking' });
      case 'available':
        log.info('Update available:', notice.version);
        return void setUpdateState({ status: 'available', availableVersion: notice.version });
      case 'none':
        log.info('Already up to date');
        return void setUpdateState({ status: 'up-to-date' });
      case 'progress': {
        const downloadPercent = Math.round(notice.percent);
        log.info(`Download progress: ${downloadPercent}%`);
        return void setUpdateState({ status: 'downloading', downloadPercent });
      }
      case 'downloaded':
        return void setUpdateState({ status: 'downloaded', availableVersion: notice.version });
      case 'error':
        log.error('Error:', notice.message);
        return void setUpdateState({ status: 'error', error: notice.message });
    }
  }

  /** The outcome reaches the window as a notice. */
  const checkQuietly = () => void updater.check().catch(() => {});

  /** Answers what stops it. */
  function checkRegularly(): () => void {
    let stop = clock.after(CHECK_INTERVAL_MS, () => {
      checkQuietly();
      stop = checkRegularly();
    });
    return () => stop();
  }

  updater.setFeed(options.feedUrl);
  updater.onNotice(take);

  return {
    handlers: {
      'update:check'() {
        if (isQuitting()) return { status: 'up-to-date' };
        // Whoever needed a newer version has just installed it by hand.
        return options.isReplaced() ? options.startAnew() : updater.check();
      },
      'update:download': () => updater.download(),
      'update:install'() {
        if (isDev) return log.info('install() called in dev — no-op');
        if (isQuitting()) return;
        const takeBack = announceInstall();
        updater.quitAndInstall().catch(takeBack);
      },
      'update:get-state': () => updateState,
      ...(isDev && { 'update:_simulate': setUpdateState })
    },
    startTimers() {
      if (!updater.isAvailable) return;
      const stops = [clock.after(FIRST_CHECK_MS, checkQuietly), checkRegularly()];
      stopTimers = () => stops.forEach((stop) => stop());
    },
    stop: () => stopTimers()
  };
}
