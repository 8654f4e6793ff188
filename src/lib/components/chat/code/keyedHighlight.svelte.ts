import { contentKey } from '$lib/chat/contentKey';
import { stringBytes, type PresentationCaches } from '$lib/chat/presentationCache';
import { containsCredentialLike } from '$lib/chat/resultPresentation';
import { highlightInThread, type HighlightInput } from '$lib/utils/highlightInThread';

/** Drawing more in colours would hold up the window. */
const LONGEST = 50_000;

async function highlight(input: HighlightInput, caches: PresentationCaches | undefined): Promise<string> {
  const [code, language, dark] = input;
  const work = async () => (await highlightInThread(...input)) ?? '';
  try {
    if (!caches || containsCredentialLike(code)) return await work();
    const key = `${contentKey(code)}:${dark ? 'dark' : 'light'}:${language}`;
    return await caches.highlights.compute(key, work, stringBytes, (markup) => markup !== '');
  } catch {
    return '';
  }
}

/**
 * Follows code and gives its highlighted markup; empty until there is one for exactly the present input, and when
 * it can't be made or would be too long. Belongs into a component's set-up.
 */
export function createKeyedHighlight(
  input: () => HighlightInput,
  caches?: PresentationCaches,
  enabled: () => boolean = () => true
): { readonly html: string } {
  const code = $derived(input()[0]);
  const language = $derived(input()[1]);
  const dark = $derived(input()[2]);
  const isEnabled = $derived(enabled() && code.length <= LONGEST);
  let made = $state.raw<{ input: HighlightInput; html: string }>();

  $effect(() => {
    if (!isEnabled) return;
    const asked: HighlightInput = [code, language, dark];
    let isWanted = true;
    void highlight(asked, caches).then((html) => {
      if (isWanted) made = { input: asked, html };
    });
    return () => {
      isWanted = false;
    };
  });

  return {
    get html() {
      const isCurrent = made?.input[0] === code && made.input[1] === language && made.input[2] === dark;
      return isCurrent ? made!.html : '';
    }
  };
}
