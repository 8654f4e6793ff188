/** Why an update failed, in a sentence that helps the user on. */
export class UpdateError extends Error {
  override name = 'UpdateError';

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
  }
}
