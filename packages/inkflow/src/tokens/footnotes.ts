import type { Token } from './token';

export interface FootnoteReferenceProps {
  readonly referenceId: string;
}

export interface PreparedFootnote {
  readonly id: string;
  readonly text: string;
  /** The anchor of every reference to this footnote, in document order. */
  readonly backrefs: readonly string[];
}

export interface FootnoteSectionProps {
  readonly footnotes: readonly PreparedFootnote[];
}

export interface FootnoteRenderMetadata {
  readonly referenceProps: WeakMap<object, FootnoteReferenceProps>;
  readonly sectionProps: WeakMap<object, FootnoteSectionProps>;
}

interface SourceFootnote {
  id: string;
  text: string;
}

const CHILDLESS_TYPES = new Set(['image', 'code', 'codespan']);

/** The anchor id of one reference to a footnote, counted from 1. */
export function getFootnoteReferenceId(label: string, occurrence = 1): string {
  const first = `fnref-${encodeFootnoteLabel(label)}`;
  return occurrence === 1 ? first : `${first}:ref:${occurrence}`;
}

function encodeFootnoteLabel(label: string): string {
  return label.replace(/[^A-Za-z0-9_-]/g, (unit) => `~${unit.charCodeAt(0).toString(16).padStart(4, '0')}`);
}

/** Links the footnote references of a token tree with their definitions; the tree stays untouched. */
export function prepareFootnoteRenderMetadata(tokens: readonly Token[]): FootnoteRenderMetadata {
  const referenceProps = new WeakMap<object, FootnoteReferenceProps>();
  const sectionProps = new WeakMap<object, FootnoteSectionProps>();
  const backrefs = new Map<string, string[]>();
  const definedLabels = new Set<string>();
  const sections: { token: object; footnotes: SourceFootnote[] }[] = [];

  const walk = (value: unknown): void => {
    if (Array.isArray(value)) value.forEach(walk);
    else if (isRecord(value)) visit(value);
  };

  const visit = (token: Record<string, unknown>): void => {
    if (token.type === 'footnoteRef' && typeof token.id === 'string') addReference(token, token.id);
    if (token.type === 'footnoteSection' && Array.isArray(token.footnotes))
      addSection(token, token.footnotes);
    if (CHILDLESS_TYPES.has(token.type as string)) return;
    for (const children of [token.tokens, token.items, token.header, token.rows]) walk(children);
  };

  const addReference = (token: object, label: string): void => {
    const references = backrefs.get(label) ?? [];
    backrefs.set(label, references);
    const referenceId = getFootnoteReferenceId(label, references.length + 1);
    references.push(referenceId);
    referenceProps.set(token, Object.freeze({ referenceId }));
  };

  const addSection = (token: object, definitions: unknown[]): void => {
    const footnotes: SourceFootnote[] = [];
    for (const definition of definitions) {
      if (!isSourceFootnote(definition) || definedLabels.has(definition.id)) continue;
      definedLabels.add(definition.id);
      footnotes.push({ id: definition.id, text: definition.text });
    }
    sections.push({ token, footnotes });
  };

  walk(tokens);
  // A reference may follow its definition, so the sections are completed after the whole walk.
  for (const { token, footnotes } of sections) {
    const prepared = footnotes.map(({ id, text }) =>
      Object.freeze({ id, text, backrefs: Object.freeze([...(backrefs.get(id) ?? [])]) })
    );
    sectionProps.set(token, Object.freeze({ footnotes: Object.freeze(prepared) }));
  }
  return Object.freeze({ referenceProps, sectionProps });
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

function isSourceFootnote(value: unknown): value is SourceFootnote {
  return isRecord(value) && typeof value.id === 'string' && typeof value.text === 'string';
}
