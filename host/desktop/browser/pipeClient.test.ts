import { PassThrough } from 'node:stream';
import { expect, it, vi } from 'vitest';
import { PipeClient } from './pipeClient.ts';

it('hears on after a message that a listener could not take', async () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  const input = new PassThrough();
  const heard: string[] = [];
  new PipeClient(new PassThrough(), input).browser.on('Runtime.bindingCalled', ({ payload }) => {
    if (payload === 'odd') throw new RangeError('too deep');
    heard.push(payload);
  });
  const message = (payload: string) =>
    `${JSON.stringify({ method: 'Runtime.bindingCalled', params: { payload } })}\0`;
  const last = message('last');
  input.write(message('odd') + message('fine') + last.slice(0, 20));
  input.write(last.slice(20));
  await vi.waitFor(() => expect(heard).toEqual(['fine', 'last']));
  complaint.mockRestore();
});
