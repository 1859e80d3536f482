/*
 * A form that collects one dated amount, optionally with a person and a note, and hands it to the
 * caller to be stored. The amount is kept as typed and read into a number on each render, so the
 * button and the submit handler judge by the same check. The caller's answer decides what happens
 * next: true empties the typed fields, false leaves them as they are.
 */
import { type FormEvent, useState } from 'react'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { useFechaPorElegir } from '@/core/fechas/useFechaPorElegir.ts'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { esImporte, leerImporte, limpiarImporte } from '@/ui/importe.ts'
import { type OpcionDeSelector, Selector } from '@/ui/Selector.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface Alta {
  /** Empty where nobody is chosen. */
  readonly persona: string
  readonly fecha: string
  /**
   * A percentage or a sum of money, depending on the form's own `cantidad` prop; the number itself
   * does not say which.
   */
  readonly cantidad: number
  readonly nota: string
}

interface AltaDeRegistroProps {
  /** Whom it is about; left out where it concerns the whole restaurant. */
  readonly personas?: {
    readonly nombre: string
    readonly opciones: readonly OpcionDeSelector<string>[]
    /** Chosen at the start. Without it somebody has to be chosen. */
    readonly inicial?: string
  }
  readonly cantidad: '%' | 'Monto'
  /** Left out where there is none. "Notas" may stay empty. */
  readonly nota?: 'Concepto' | 'Notas'
  /** Whether it was added; otherwise what was typed stays. */
  readonly onAgregar: (alta: Alta) => Promise<boolean>
}

/** Adds a line to one of the lists of investors and costs. */
export function AltaDeRegistro({ personas, cantidad, nota, onAgregar }: AltaDeRegistroProps) {
  const [persona, setPersona] = useState(personas?.inicial ?? '')
  const [fecha, setFecha] = useFechaPorElegir()
  const [escrito, setEscrito] = useState('')
  const [texto, setTexto] = useState('')

  // Person and date do not count as unsaved work: they stay filled after a line is added, and
  // would otherwise keep the question alive.
  usePreguntarPorCambios(escrito !== '' || texto !== '')

  const monto = leerImporte(escrito)
  // An amount of 0 fails `monto > 0` even if it is well formed, and a "Concepto" of nothing but
  // spaces counts as missing.
  const completo =
    fecha !== '' &&
    esImporte(escrito, { deLibros: true }) &&
    monto > 0 &&
    (!personas || persona !== '') &&
    (nota !== 'Concepto' || texto.trim() !== '')

  const [ocupado, alEnviar] = useTarea(async (evento: FormEvent) => {
    evento.preventDefault()
    // Comes after preventDefault, since returning earlier would let the browser submit the form
    // itself and reload the page.
    if (!completo || ocupado) return
    const hecho = await onAgregar({ persona, fecha, cantidad: monto, nota: texto.trim() })
    if (!hecho) return
    // Person and date stay, so several lines for the same day can be entered in a row.
    setEscrito('')
    setTexto('')
  })

  // Built once because it has two possible places: beside the amount where there is no note,
  // otherwise beside the note.
  const boton = (
    <Button type="submit" variant="outline" ocupado={ocupado} disabled={!completo}>
      Agregar
    </Button>
  )
  return (
    <form className="grid grid-cols-1 gap-2" onSubmit={(evento) => void alEnviar(evento)}>
      {personas && (
        <Selector
          aria-label={personas.nombre}
          placeholder={`${personas.nombre}…`}
          valor={persona || undefined}
          onCambio={setPersona}
          opciones={personas.opciones}
        />
      )}
      <div className="flex gap-2">
        <EntradaFecha aria-label="Fecha" valor={fecha} onCambio={setFecha} className="w-0 flex-1" />
        {cantidad === '%' ? (
          <Entrada
            aria-label="%"
            placeholder="%"
            inputMode="decimal"
            autoComplete="off"
            value={escrito}
            onChange={({ target }) => setEscrito(limpiarImporte(target.value))}
            className="w-20 text-right"
          />
        ) : (
          <div className="w-0 flex-1">
            <EntradaDinero aria-label="Monto" valor={escrito} onCambio={setEscrito} />
          </div>
        )}
        {!nota && boton}
      </div>
      {nota && (
        <div className="flex gap-2">
          <Entrada
            aria-label={nota}
            placeholder={nota}
            value={texto}
            onChange={({ target }) => setTexto(target.value)}
            className="w-0 flex-1"
          />
          {boton}
        </div>
      )}
    </form>
  )
}
