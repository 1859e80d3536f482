import { citar } from '../../database/citar.ts'

/** Collects the values of one statement. They always travel apart from its text. */
export class Valores {
  readonly lista: string[] = []

  texto(valor: string): string {
    return `$${this.lista.push(valor)}::text`
  }

  /** `tipo` comes from the catalogue, never from the caller. */
  como(valor: string, tipo: string): string {
    // A list that becomes one only while the statement runs is none yet when it is planned: indexes over some rows,
    // such as the open orders, would lie idle.
    if (tipo.endsWith('[]')) return `$${this.lista.push(valor)}::${tipo}`
    return tipo === 'text' ? this.texto(valor) : `${this.texto(valor)}::${tipo}`
  }
}

/** A table or function of the exposed schema. */
export const publico = (nombre: string): string => `public.${citar(nombre)}`
