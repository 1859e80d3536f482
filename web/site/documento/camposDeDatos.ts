import { textoOpcional } from '@/core/texto/textoOpcional.ts'
import { type DatosSeccion, esObjeto } from '@/site/documento/DocumentoSitio.ts'

/** A text field of a section's content; what is blank or no text counts as absent. */
export function textoDe(valor: unknown): string | undefined {
  return typeof valor === 'string' ? textoOpcional(valor) : undefined
}

/** The entries of a list field that have fields of their own. */
export function listaDe(valor: unknown): readonly DatosSeccion[] {
  return Array.isArray(valor) ? valor.filter(esObjeto) : []
}
