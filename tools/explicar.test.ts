import { expect, test } from 'vitest'
import { leerFallo } from '../server/database/motor/fallos.ts'
import { explicar } from './explicar.ts'

const fecha = '2027-01-01 07:58:14.031 UTC [31093]'

// What PostgreSQL said before it ended, each time with the database whole except for the cause.
test.each([
  [
    `${fecha} FATAL:  could not write lock file "postmaster.pid": No space left on device`,
    /is full.*make room/,
  ],
  [
    `${fecha} LOG:  database system was interrupted while in recovery\n${fecha} FATAL:  could not write to file "pg_wal/xlogtemp.2829": No space left on device`,
    /is full/,
  ],
  [`${fecha} PANIC:  could not open file "global/pg_control": Permission denied`, /may not write/],
  [`${fecha} FATAL:  could not create lock file "postmaster.pid": Read-only file system`, /may not write/],
  [
    `${fecha} FATAL:  database files are incompatible with server\n${fecha} DETAIL:  The data directory was initialized by PostgreSQL version 17, which is not compatible with this version 18.7.`,
    /another version/,
  ],
  [`${fecha} FATAL:  could not locate a valid checkpoint record at 0/0175D568`, /damaged.*copy/],
  [`${fecha} FATAL:  could not open file "pg_xact/0000": No such file or directory`, /damaged/],
  [
    `${fecha} FATAL:  could not map anonymous shared memory: Cannot allocate memory`,
    /does not start: could not map/,
  ],
])('only a damaged database is given up for a copy: %s', (registro, consejo) => {
  expect(explicar(leerFallo(registro))).toMatch(consejo)
  expect(explicar(leerFallo(registro)).includes('Put back a copy')).toBe(consejo.source.startsWith('damaged'))
})
