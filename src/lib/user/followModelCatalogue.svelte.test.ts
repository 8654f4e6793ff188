import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { resetModels } from '$lib/stores/chatStore';
import { followModelCatalogue } from './followModelCatalogue';

vi.mock('$lib/stores/chatStore', () => ({ resetModels: vi.fn() }));

const getModels = vi.fn(async (..._args: unknown[]) => ({ models: [] }));
const unsubscribe = vi.fn();
let tell: (availability: unknown) => void;
let fail: (error: Error) => void;
const client = {
  onUpdate: (_query: unknown, _args: unknown, listener: typeof tell, onError: typeof fail) => {
    [tell, fail] = [listener, onError];
    return unsubscribe;
  }
} as unknown as Parameters<typeof followModelCatalogue>[0];

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('hostBridge', { ai: { getModels } });
});
afterEach(() => void vi.unstubAllGlobals());

it('asks for the models again when their availability has changed or the window comes back', () => {
  const stop = followModelCatalogue(client, { organizationId: 'org', isMissing: false });
  tell({ ownKeys: [] });
  tell({ ownKeys: [] });
  tell({ ownKeys: ['openai'] });
  window.dispatchEvent(new Event('focus'));
  expect(getModels.mock.calls).toEqual([
    [null, true, undefined],
    ['org', true, true],
    ['org', true, true],
    ['org', true, undefined]
  ]);
  stop();
  window.dispatchEvent(new Event('focus'));
  expect(getModels).toHaveBeenCalledTimes(4);
  expect(unsubscribe).toHaveBeenCalled();
});

it('says that there are none for an organization that the backend does not know, or when it fails', () => {
  followModelCatalogue(client, { organizationId: null, isMissing: false });
  expect(resetModels).toHaveBeenCalledExactlyOnceWith();
  followModelCatalogue(client, { organizationId: null, isMissing: true });
  expect(resetModels).toHaveBeenLastCalledWith('error');

  followModelCatalogue(client, { organizationId: 'org', isMissing: false })();
  fail(new Error('refused'));
  expect(resetModels).toHaveBeenLastCalledWith('error');
});
