/*
 * One table as stored, a row of `restaurant_tables`.
 */
import type { Fila } from '@/core/backend/Fila.ts'

export type Mesa = Fila<'restaurant_tables'>
