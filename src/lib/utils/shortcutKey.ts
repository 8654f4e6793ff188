/** The letter of a shortcut, by the key's place where the layout writes no Latin letters. */
export const shortcutKey = ({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string =>
  (key > '\x7f' ? code.replace('Key', '') : key).toLowerCase();
