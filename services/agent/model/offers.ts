import type { ServiceContext } from '../../service.ts';
import type { ModelSummary } from '../models.ts';
import type { ProviderId } from './access.ts';
import type { ListedModel, Provider } from './providers.ts';
import { NoModels } from './troubles.ts';

/** Between two looks at what a provider offers. */
const LIST_AGE = 60_000;

export interface OfferedModel {
  provider: Provider;
  model: ListedModel;
  /** As the composer offers it. */
  summary: ModelSummary;
}

/** The models of all providers whose keys are there. What was listed last time serves at once, and offline. */
export interface ModelOffers {
  offer(): Promise<OfferedModel[]>;
  /** The model with this id, else the usual one. Throws what the provider answered when it can't list any. */
  find(id: string | undefined): Promise<OfferedModel>;
}

/** Stands for a provider that has never listed its models, so that a question can be sent and its trouble be told. */
const UNLISTED: ListedModel = { name: 'unlisted', displayName: '' };

export function createModelOffers(
  providers: Provider[],
  { store, clock }: Pick<ServiceContext, 'store' | 'clock'>
): ModelOffers {
  const requests = new Map<Provider, { at: number; done: Promise<void> }>();
  const failures = new Map<Provider, number>();

  const placeOf = ({ id, access }: Provider) => `${id} ${access.url ?? ''}`;
  const lastList = (provider: Provider) =>
    store.list('modelLists', ({ place }) => place === placeOf(provider)).at(-1);

  function refresh(provider: Provider): Promise<void> {
    const last = requests.get(provider);
    if (last && clock() - last.at < LIST_AGE) return last.done;
    const done = provider.list().then(
      (models) => {
        if (models.length === 0) requests.delete(provider);
        const [place, before] = [placeOf(provider), lastList(provider)];
        if (before) store.patch('modelLists', before._id, { models });
        else store.insert('modelLists', { place, models });
      },
      (error) => {
        requests.delete(provider);
        failures.set(provider, clock());
        throw error;
      }
    );
    done.catch(() => {});
    requests.set(provider, { at: clock(), done });
    return done;
  }

  async function offer(): Promise<OfferedModel[]> {
    const isListed = (provider: Provider) => Boolean(lastList(provider)?.models.length);
    const canAnswer = providers.some(isListed);
    await Promise.allSettled(
      providers.map((provider) => {
        const done = refresh(provider);
        // Whoever asks one provider needn't wait each time for another that is asleep.
        const isAsleep = clock() - (failures.get(provider) ?? -LIST_AGE) < LIST_AGE;
        return isListed(provider) || (isAsleep && canAnswer) ? null : done;
      })
    );
    const taken = new Set<string>();
    return providers.flatMap((provider) => {
      const models = usualFirst(lastList(provider)?.models ?? [], provider.usual);
      return (models.length > 0 ? models : [{ ...UNLISTED, displayName: provider.label }]).map((model) => {
        const short = `${provider.id}-${shortName(provider.id, model.name)}`;
        const id = taken.has(short) ? `${provider.id}-${model.name}` : short;
        taken.add(id);
        return { provider, model, summary: summarize(id, provider.id, model) };
      });
    });
  }

  return {
    offer,
    async find(id) {
      const offered = await offer();
      const wanted = offered.find(({ summary }) => summary.id === id) ?? offered[0];
      if (wanted.model.name !== UNLISTED.name) return wanted;
      await refresh(wanted.provider);
      const found = (await offer()).find(({ provider }) => provider === wanted.provider)!;
      if (found.model.name === UNLISTED.name) throw new NoModels();
      return found;
    }
  };
}

function usualFirst(models: ListedModel[], usual: RegExp): ListedModel[] {
  const sorted = models.toSorted((a, b) => (b.releasedAt ?? 0) - (a.releasedAt ?? 0));
  const first = sorted.find(({ name }) => usual.test(name));
  return first ? [first, ...sorted.filter((model) => model !== first)] : sorted;
}

/** "claude-opus-5-5" is known as "opus-5.5", and "maker/kimi-k3" as "kimi-k3". */
function shortName(provider: ProviderId, name: string): string {
  if (provider === 'openrouter') return name.replace(/^[^/]+\//, '');
  if (provider !== 'anthropic') return name;
  return name
    .replace(/^claude-/, '')
    .replace(/-20\d{6}$/, '')
    .replace(/(\d)-(\d)/, '$1.$2');
}

function summarize(
  id: string,
  provider: ProviderId,
  { displayName, releasedAt, levels }: ListedModel
): ModelSummary {
  return {
    id,
    displayName,
    provider,
    accessible: true,
    ...(releasedAt && { releasedAt: new Date(releasedAt).toISOString().slice(0, 10) }),
    ...(levels && {
      reasoningLevels: levels,
      thinkingEffort: levels.includes('medium') ? 'medium' : levels[0]
    })
  };
}
