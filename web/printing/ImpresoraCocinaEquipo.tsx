import { useState } from 'react'
import { leerComanderaLocal } from '@/printing/comanda/comanderaLocal.ts'
import { formularioImpresoraInicial } from '@/printing/formularioImpresoraInicial.ts'
import { ImpresoraComanderaEditor } from '@/printing/ImpresoraComanderaEditor.tsx'
import { eleccionDeCocina, elegirImpresoraCocina, LA_DE_TICKETS } from '@/printing/impresoraCocina.ts'
import { impresoraTicket } from '@/printing/impresoraTicket.ts'
import { imprimirPruebaComandera } from '@/printing/imprimirPruebaComandera.ts'
import { destinoDeEditor } from '@/printing/selector/validarImpresora.ts'
import { etiquetaDestino } from '@/printing/transporte/etiquetaDestino.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'

interface ImpresoraCocinaEquipoProps {
  readonly titulo?: string
}

/** Chooses where this device prints kitchen tickets when the branch names no printer. */
export function ImpresoraCocinaEquipo({
  titulo = 'Impresora de cocina de este equipo',
}: ImpresoraCocinaEquipoProps) {
  const [forma, setForma] = useState(() => formularioImpresoraInicial(eleccionDeCocina()))
  const eleccion = forma.tipo ? destinoDeEditor(forma) : LA_DE_TICKETS
  const guardada = eleccionDeCocina() ?? (impresoraTicket() ? null : LA_DE_TICKETS)

  function guardar(): void {
    if (eleccion === null) return
    elegirImpresoraCocina(eleccion)
    // Draws the form anew, which now finds itself equal to what is saved.
    setForma({ ...forma })
    avisar.exito(
      forma.tipo ? `Comandas en ${etiquetaDestino(eleccion)}` : 'Las comandas usan la impresora de tickets',
    )
  }

  return (
    <section aria-label={titulo} className="grid gap-4">
      <h4 className="text-sm font-semibold">{titulo}</h4>
      <ImpresoraComanderaEditor
        idBase="cocina-equipo"
        valor={forma}
        onChange={setForma}
        etiquetaNinguna="La misma de tickets"
        conAncho={false}
        onProbar={(impresora) => imprimirPruebaComandera(impresora, leerComanderaLocal().anchoLinea)}
      />
      <Button
        size="sm"
        className="justify-self-start pointer-coarse:h-11"
        disabled={eleccion === null || eleccion === guardada}
        onClick={guardar}
      >
        Guardar en este equipo
      </Button>
    </section>
  )
}
