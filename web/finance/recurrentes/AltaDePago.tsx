/*
 * A one-row form that collects a payment, namely whom or what it is for, the day and the amount,
 * and hands it to `onAgregar`. Choosing an entry fills in its usual amount, which can then be
 * changed. The form writes nothing itself: the caller answers whether the payment was added, and
 * only then are the choice and the amount cleared.
 */
import { type FormEvent, useState } from 'react'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { useFechaPorElegir } from '@/core/fechas/useFechaPorElegir.ts'
import { Button } from '@/ui/Button.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

/** What or who can be paid, and how much that is as a rule. */
export interface Pagable {
  readonly id: string
  readonly nombre: string
  readonly monto: number
}

export interface PagoPorCapturar {
  readonly de: string
  readonly nombre: string
  readonly fecha: string
  readonly monto: number
}

interface AltaDePagoProps {
  readonly eleccion: string
  readonly pagables: readonly Pagable[]
  readonly ocupado: boolean
  /** Whether it was added; otherwise what was typed stays. */
  readonly onAgregar: (pago: PagoPorCapturar) => Promise<boolean>
}

/**
 * Stands for no choice yet. Its option carries the prompt as its label, so no payable may have
 * this word as its id.
 */
const NADIE = 'nadie'

export function AltaDePago({ eleccion, pagables, ocupado, onAgregar }: AltaDePagoProps) {
  const [de, setDe] = useState(NADIE)
  const [fecha, setFecha] = useFechaPorElegir()
  const [escrito, setEscrito] = useState('')
  const monto = leerImporte(escrito)
  // Only the amount counts as something to lose. Choosing an entry fills it and so counts too; a
  // changed date alone does not.
  usePreguntarPorCambios(escrito !== '')
  // Zero is refused here by a check of its own. The same condition disables the button and stops
  // `alEnviar`.
  const completo = de !== NADIE && fecha !== '' && esImporte(escrito, { deLibros: true }) && monto > 0

  function elegir(elegido: string): void {
    setDe(elegido)
    const suyo = pagables.find(({ id }) => id === elegido)?.monto
    // Replaces an amount typed before. Going back to the prompt finds no payable, so the amount
    // then stays; a usual amount of 0 is written, since only undefined is passed over.
    if (suyo !== undefined) setEscrito(escribirImporte(suyo))
  }

  async function alEnviar(evento: FormEvent): Promise<void> {
    evento.preventDefault()
    if (!completo || ocupado) return
    // The name goes along with the id, so the caller need not look it up; a dash stands in if the
    // list has lost the entry meanwhile.
    const nombre = pagables.find(({ id }) => id === de)?.nombre ?? '—'
    if (!(await onAgregar({ de, nombre, fecha, monto }))) return
    // The date is kept, so several payments of one day can be entered one after the other.
    setDe(NADIE)
    setEscrito('')
  }

  return (
    <form
      className="grid grid-cols-2 gap-2 @2xl:grid-cols-[minmax(0,1fr)_10rem_10rem_auto]"
      onSubmit={(evento) => void alEnviar(evento)}
    >
      <Selector
        aria-label={eleccion}
        valor={de}
        onCambio={elegir}
        opciones={[
          { valor: NADIE, etiqueta: eleccion },
          ...pagables.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
        ]}
        className="col-span-2 @2xl:col-span-1"
      />
      <EntradaFecha aria-label="Fecha de pago" valor={fecha} onCambio={setFecha} className="min-w-0" />
      <EntradaDinero aria-label="Monto" placeholder="Monto" valor={escrito} onCambio={setEscrito} />
      <Button
        type="submit"
        variant="outline"
        ocupado={ocupado}
        disabled={!completo}
        className="col-span-2 @2xl:col-span-1"
      >
        Agregar
      </Button>
    </form>
  )
}
