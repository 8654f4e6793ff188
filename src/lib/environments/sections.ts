import Brain from '@lucide/svelte/icons/brain';
import FileText from '@lucide/svelte/icons/file-text';
import Network from '@lucide/svelte/icons/network';
import { m } from '$messages';

/** What an environment's page shows, in the order of its rail. */
export const SECTIONS = [
  { id: 'summary', icon: FileText, label: m.environments_detail_section_summary },
  { id: 'diagram', icon: Network, label: m.environments_detail_section_diagram },
  { id: 'memories', icon: Brain, label: m.environments_detail_section_memories }
] as const;

export type SectionId = (typeof SECTIONS)[number]['id'];

/** The section that an address asks for; any other value means the summary. */
export const parseSection = (value: string | null): SectionId =>
  SECTIONS.find(({ id }) => id === value)?.id ?? 'summary';
