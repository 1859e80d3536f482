import { useEffect, useLayoutEffect, useState } from 'react'
import { type Copia, cuidarAlSalir } from '@/builder/guardado/cuidarAlSalir.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

/**
 * Keeps on the device, under `clave`, what a form that people save themselves would lose if the page ended now, until it
 * is saved or discarded. A form that opens later begins with it, and hands it over as `tomada`.
 */
export function useCopiaAlSalir(clave: string, sinGuardar: object | null, tomada: Copia | null): void {
  const [formulario] = useState(() => new Formulario())
  // Before the form can go: what was discarded in the same moment would come back with the next one.
  useLayoutEffect(() => formulario.poner(sinGuardar))
  useEffect(() => cuidarAlSalir(clave, formulario, tomada), [clave, formulario, tomada])
}

class Formulario {
  sinGuardar: object | null = null
  readonly #oyentes = new Oyentes()

  poner(sinGuardar: object | null): void {
    this.sinGuardar = sinGuardar
    this.#oyentes.avisar()
  }

  readonly suscribir = this.#oyentes.suscribir

  /** Nothing is saved unasked: its visitors would read half a sentence. */
  readonly vaciar = async () => {}
}
