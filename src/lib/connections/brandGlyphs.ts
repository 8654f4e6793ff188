import googlebigquery from 'simple-icons/icons/googlebigquery.svg?raw';
import mongodb from 'simple-icons/icons/mongodb.svg?raw';
import mysql from 'simple-icons/icons/mysql.svg?raw';
import postgresql from 'simple-icons/icons/postgresql.svg?raw';

const pathOf = (svg: string) => /<path d="([^"]+)"/.exec(svg)?.[1] ?? '';

/** Path data in a box of 24 by 24. Brands that the icon set lacks get a plain mark. */
export const brandGlyphs = {
  mongodb: pathOf(mongodb),
  postgres: pathOf(postgresql),
  mysql: pathOf(mysql),
  bigquery: pathOf(googlebigquery),
  /** A pile of disks. */
  mssql:
    'M12 1.5c-5 0-9 1.6-9 3.6s4 3.6 9 3.6 9-1.6 9-3.6-4-3.6-9-3.6ZM3 8v4c0 2 4 3.6 9 3.6s9-1.6 9-3.6V8c-1.8 1.7-5.2 2.7-9 2.7S4.8 9.7 3 8Zm0 7v3.9c0 2 4 3.6 9 3.6s9-1.6 9-3.6V15c-1.8 1.7-5.2 2.6-9 2.6S4.8 16.7 3 15Z',
  /** A rack of three units. */
  as400:
    'M4 2h16a1.5 1.5 0 0 1 1.5 1.5v3A1.5 1.5 0 0 1 20 8H4a1.5 1.5 0 0 1-1.5-1.5v-3A1.5 1.5 0 0 1 4 2Zm1.5 2v2h2V4h-2ZM4 9h16a1.5 1.5 0 0 1 1.5 1.5v3A1.5 1.5 0 0 1 20 15H4a1.5 1.5 0 0 1-1.5-1.5v-3A1.5 1.5 0 0 1 4 9Zm1.5 2v2h2v-2h-2ZM4 16h16a1.5 1.5 0 0 1 1.5 1.5v3A1.5 1.5 0 0 1 20 22H4a1.5 1.5 0 0 1-1.5-1.5v-3A1.5 1.5 0 0 1 4 16Zm1.5 2v2h2v-2h-2Z',
  /** A table with its heading row. */
  db2: 'M3.5 3h17A1.5 1.5 0 0 1 22 4.5V8H2V4.5A1.5 1.5 0 0 1 3.5 3ZM2 9.5h6v5H2v-5Zm7.5 0H22v5H9.5v-5ZM2 16h6v5H3.5A1.5 1.5 0 0 1 2 19.5V16Zm7.5 0H22v3.5a1.5 1.5 0 0 1-1.5 1.5h-11v-5Z'
};
