import type { Database } from '@/core/backend/esquema.ts'

type Tablas = Database['public']['Tables']

/** A whole row of a table, as reads return it. */
export type Fila<Tabla extends keyof Tablas> = Tablas[Tabla]['Row']
