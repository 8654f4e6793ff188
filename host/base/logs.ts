import { join } from 'node:path';
import { inspect } from 'node:util';
import { RotatingFileSink } from './rotatingFile.ts';

type Level = 'info' | 'warn' | 'error' | 'fatal';
type ConsoleOutputs = Pick<Console, 'log' | 'warn' | 'error'>;
type Failures = Pick<NodeJS.EventEmitter, 'on'>;

/** One JSON record a line; never hand it connection strings, passwords or SQL text. */
export interface JsonlSink {
  append(record: object): void;
}

export function plainText(value: unknown): string {
  try {
    return String(value);
  } catch {
    return '[object]';
  }
}

/** What servers and databases wrote must neither command the terminal nor look like a line of the host's own. */
const harmless = (text: string): string =>
  text
    .replace(/[^\P{Cc}\t\n]/gu, (control) => `\\x${control.charCodeAt(0).toString(16).padStart(2, '0')}`)
    .replaceAll('\n', '\n  ');

/**
 * Copies everything that the host writes to its console into `main.log`, and tells both of uncaught failures.
 */
export function initLogger(
  folder: string,
  output: ConsoleOutputs = console,
  failures: Failures = process
): RotatingFileSink {
  const sink = new RotatingFileSink(join(folder, 'main.log'));
  const record = (level: Level, text: string) => {
    const time = `[${new Date().toISOString()}]`;
    sink.write(`${time} [${level}] ${harmless(text)}\n`);
    return time;
  };
  const complain = output.error.bind(output);
  const capture = (name: keyof ConsoleOutputs, level: Level) => {
    const original = output[name].bind(output);
    output[name] = (...values: unknown[]) => {
      const shown = values.map((value) => harmless(typeof value === 'string' ? value : inspect(value)));
      original(record(level, values.map(plainText).join(' ')), ...shown);
    };
  };
  capture('log', 'info');
  capture('error', 'error');
  capture('warn', 'warn');
  const captureFailure = (event: string, title: string) =>
    failures.on(event, (failure: unknown) => {
      const trace = failure instanceof Error && failure.stack;
      const text = `${title}: ${trace || plainText(failure)}`;
      complain(record('fatal', text), harmless(text));
    });
  captureFailure('uncaughtException', 'Uncaught exception');
  captureFailure('unhandledRejection', 'Unhandled rejection');
  return sink;
}

export function initJsonlSink(folder: string, name: string): JsonlSink {
  const sink = new RotatingFileSink(join(folder, name));
  return {
    append(record) {
      try {
        sink.write(`${JSON.stringify({ ...record, ts: new Date().toISOString() })}\n`);
      } catch {
        // An audit or trace record that cannot be written never fails the tool call it is about.
      }
    }
  };
}

/** One record for every database tool call. */
export const initSqlAudit = (folder: string) => initJsonlSink(folder, 'sql-audit.jsonl');

/** One record for every phase of a tool call. */
export const initToolTrace = (folder: string) => initJsonlSink(folder, 'tool-trace.jsonl');

export interface Log {
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/** Log lines that begin with the area in brackets, such as "[ws]". */
export function createLog(area: string): Log {
  return {
    info: (...values) => console.log(`[${area}]`, ...values),
    warn: (...values) => console.warn(`[${area}]`, ...values),
    error: (...values) => console.error(`[${area}]`, ...values)
  };
}

/** The name of a failure whose message may carry a secret. */
export const errorName = (error: unknown): string => (error instanceof Error ? error.name : typeof error);

export function errorMessage(error: unknown): string {
  // A connection that tried several addresses speaks only in its single failures.
  if (error instanceof AggregateError && !error.message) return error.errors.map(errorMessage).join('; ');
  return error instanceof Error ? error.message : plainText(error);
}
