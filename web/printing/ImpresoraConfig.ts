import type { AnchoPapel } from '@/printing/DisenoTicket.ts'

/** A printer that the branch has chosen. One in the network serves every till, an installed one only its computer. */
export type ImpresoraConfig =
  | { readonly tipo: 'red'; readonly host: string; readonly puerto: number; readonly anchoMm: AnchoPapel }
  | { readonly tipo: 'local'; readonly nombre: string; readonly anchoMm: AnchoPapel }
