import { readSchema, type Schema } from '../catalogue.ts';
import { spellOut } from '../rules/spelledOut.ts';

/** Tables as "name type, name type", without declared keys: what belongs together is told by the names. */
export const schemaOf = (tables: Record<string, string>): Schema =>
  readSchema(
    spellOut({
      provider: 'postgres',
      databases: [
        {
          name: 'company',
          collections: Object.entries(tables).map(([name, columns]) => ({
            name: `shop.${name}`,
            schema: {
              fields: columns.split(/,\s*/).map((column) => {
                const [, field, types] = /^(\S+) (.+)$/.exec(column)!;
                return { name: field, types: types.split('|') };
              }),
              // Old systems call their keys so.
              primaryKey: /^[a-z]no\b/.exec(columns)?.slice()
            }
          }))
        }
      ]
    })
  );
