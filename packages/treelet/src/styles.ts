import classes from './treelet.module.css';

export interface AriaLabels {
  collapseJson: string;
  expandJson: string;
}

/** Every class field holds a list of classes. */
export interface StyleProps {
  container: string;
  /** Every row. */
  basicChildStyle: string;
  childFieldsContainer: string;
  label: string;
  clickableLabel: string;
  nullValue: string;
  undefinedValue: string;
  stringValue: string;
  booleanValue: string;
  numberValue: string;
  otherValue: string;
  punctuation: string;
  /** The expander of an expanded node, and of a collapsed one. */
  collapseIcon: string;
  expandIcon: string;
  collapsedContent: string;
  noQuotesForStringValues?: boolean;
  quotesForFieldNames?: boolean;
  stringifyStringValues?: boolean;
  hideCommas?: boolean;
  ariaLabels?: AriaLabels;
  /** @deprecated Misspelt; `ariaLabels` goes before it. */
  ariaLables?: AriaLabels;
}

export const defaultAriaLabels: AriaLabels = { collapseJson: 'collapse JSON', expandJson: 'expand JSON' };

export const buildStyles = (variant: 'light' | 'dark'): StyleProps => ({
  container: classes[`container-${variant}`],
  basicChildStyle: classes['basic-element-style'],
  childFieldsContainer: classes['child-fields-container'],
  label: classes[`label-${variant}`],
  clickableLabel: classes[`clickable-label-${variant}`],
  nullValue: classes[`value-null-${variant}`],
  undefinedValue: classes[`value-undefined-${variant}`],
  stringValue: classes[`value-string-${variant}`],
  booleanValue: classes[`value-boolean-${variant}`],
  numberValue: classes[`value-number-${variant}`],
  otherValue: classes[`value-other-${variant}`],
  punctuation: classes[`punctuation-${variant}`],
  collapseIcon: classes[`collapse-icon-${variant}`],
  expandIcon: classes[`expand-icon-${variant}`],
  collapsedContent: classes[`collapsed-content-${variant}`],
  noQuotesForStringValues: false,
  quotesForFieldNames: false,
  ariaLabels: defaultAriaLabels,
  stringifyStringValues: false,
  hideCommas: false
});

export const defaultStyles: StyleProps = buildStyles('light');

export function mergeStyles(own: Partial<StyleProps>): StyleProps {
  const merged = { ...defaultStyles, ...own };
  if (own.ariaLables && !own.ariaLabels) {
    console.warn('JsonView: the style key `ariaLables` is deprecated, use `ariaLabels`.');
    merged.ariaLabels = own.ariaLables;
  }
  return merged;
}
