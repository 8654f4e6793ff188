import type { Plugin } from 'vite';

type IconNode = [name: string, attributes: Record<string, string>];

const ICON = /\/@lucide\/svelte\/dist\/icons\/[\w-]+\.svelte$/;

const attributesOf = (attributes: Record<string, string>) =>
  Object.entries(attributes)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('');

/**
 * Writes the shapes of each icon into its template. The library puts them together anew for every icon that shows,
 * and a conversation has thousands. An icon that is given more than a class is still the library's own.
 */
export const lightIcons: Plugin = {
  name: 'light-icons',
  enforce: 'pre',
  transform: {
    filter: { id: ICON },
    handler(code) {
      const { name, node } = JSON.parse(/__iconData = (\{.*\});/.exec(code)![1]) as {
        name: string;
        node: IconNode[];
      };
      const shapes = node.map(([tag, attributes]) => `<${tag}${attributesOf(attributes)} />`).join('');
      return `${code.slice(0, code.lastIndexOf('<Icon '))}
{#if Object.keys(props).every((name) => name === 'class')}
  <svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24" fill="none"
    stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"
    class={['lucide lucide-${name}', props.class]}>${shapes}</svg>
{:else}
  <Icon {...props} icon={__iconData} />
{/if}`;
    }
  }
};
