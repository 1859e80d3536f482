/*
 * Splits a dish's note at " · " and reads the leading parts labelled with a name in `GRUPOS` as
 * counted pieces. The first part with another label ends that run, and it and all that follow stay
 * plain text in `extras`.
 */
import { agrupar } from '@/core/colecciones/agrupar.ts'

const GRUPOS = new Set(['Horneados', 'Empanizados', 'Naturales', 'Especiales'])

interface NotasAgrupadas {
  readonly grupos: readonly {
    readonly nombre: string
    readonly rollos: readonly { readonly nombre: string; readonly cantidad: number }[]
  }[]
  readonly extras: readonly string[]
}

/** Reads what a dish that the buyer puts together is made of: "Horneados: A, A · Naturales: B · sin ajonjolí". */
export function agruparRollos(nota: string): NotasAgrupadas {
  const partes = nota
    .split(' · ')
    .map((parte) => parte.trim())
    .filter(Boolean)
  const separadas = partes.map((parte) => {
    // A part without ": " gives -1, hence the name "", which is no group, so its wrongly cut
    // `rollos` is never read.
    const corte = parte.indexOf(': ')
    return { nombre: parte.slice(0, Math.max(0, corte)), rollos: parte.slice(corte + 2) }
  })
  const fin = separadas.findIndex(({ nombre }) => !GRUPOS.has(nombre))
  const cuantos = fin < 0 ? partes.length : fin
  return {
    grupos: separadas.slice(0, cuantos).map(({ nombre, rollos }) => ({
      nombre,
      rollos: Array.from(agrupar(rollos.split(', '), String), ([rollo, iguales]) => ({
        nombre: rollo,
        cantidad: iguales.length,
      })),
    })),
    extras: partes.slice(cuantos),
  }
}
