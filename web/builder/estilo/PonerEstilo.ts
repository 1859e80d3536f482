import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'

/** Changes fields of a section's look; one set to nothing goes. Changes with the same label are one step back. */
export type PonerEstilo = (
  cambio: { readonly [Campo in keyof EstiloSeccion]: EstiloSeccion[Campo] | undefined },
  etiqueta: string,
) => void
