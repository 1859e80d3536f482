import type { Json } from '@/core/backend/esquema.ts'

/**
 * Gives a function's answer the form that its reader knows. The keys are checked, so that one that is renamed in the backend does
 * not compile here; what stands under them only the reader can say.
 */
export const conForma = <Forma>(
  respuesta: { readonly [Clave in keyof Required<NonNullable<Forma>>]: Json | undefined } | null,
): Forma => respuesta as Forma
