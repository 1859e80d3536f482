import type { Fila } from '@/core/backend/Fila.ts'

/** A cashier's shift; `local` marks one that was opened without network and that the backend does not know yet. */
export type SesionCaja = Fila<'cash_register_sessions'> & { readonly local?: true }
