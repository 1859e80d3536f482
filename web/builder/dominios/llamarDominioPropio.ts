/*
 * Sends one domain request to the "dominio-propio" function and gives back the list it answers
 * with. A failure is thrown as ErrorDominio, which the hook's correr shows and whose reto it
 * remembers.
 */
import type { ListaDominios, RetoDominio } from '@/builder/dominios/DominioSitio.ts'
import { invocarFuncion, SIN_RESPUESTA } from '@/core/backend/invocarFuncion.ts'

export type PeticionDominio =
  | { readonly accion: 'listar' }
  | { readonly accion: 'agregar' | 'revisar' | 'principal' | 'quitar'; readonly host: string }

/** A refusal in words for whoever asked, with the proof that would change it where there is one. */
export class ErrorDominio extends Error {
  readonly reto: RetoDominio | undefined

  constructor(mensaje: string | null, reto?: RetoDominio) {
    // An empty message falls back to this text just as null does, which is what a missing response
    // passes.
    super(mensaje || 'No pudimos completar la acción. Inténtalo de nuevo.')
    this.reto = reto?.registro ? reto : undefined
  }
}

export async function llamarDominioPropio(peticion: PeticionDominio): Promise<ListaDominios> {
  const { datos, fallo } = await invocarFuncion<ListaDominios>('dominio-propio', { ...peticion })
  if (!fallo) return datos
  const { reto } = (fallo.rechazo ?? {}) as { readonly reto?: RetoDominio }
  throw new ErrorDominio(fallo.codigo === SIN_RESPUESTA ? null : fallo.mensaje, reto)
}
