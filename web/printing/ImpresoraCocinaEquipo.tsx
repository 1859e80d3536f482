import { ChevronDown } from 'lucide-react'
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
  /** Only its title shows at first, where people come for something else. */
  readonly plegada?: boolean
}

/** Chooses where this device prints kitchen tickets when the branch names no printer. */
export function ImpresoraCocinaEquipo({
  titulo = 'Impresora de cocina de este equipo',
  plegada = false,
}: ImpresoraCocinaEquipoProps) {
  const [forma, setForma] = useState(() => formularioImpresoraInicial(eleccionDeCocina()))
  const eleccion = forma.tipo ? destinoDeEditor(forma) : LA_DE_TICKETS
  const guardada = eleccionDeCocina() ?? (impresoraTicket() ? null : LA_DE_TICKETS)

  function guardar(): void {
    if (eleccion === null) return
    elegirImpresoraCocina(eleccion)
    // The form stays as it is, and now equals what is saved.
    setForma({ ...forma })
    avisar.exito(
      forma.tipo ? `Comandas en ${etiquetaDestino(eleccion)}` : 'Las comandas usan la impresora de tickets',
    )
  }

  return (
    <details open={!plegada} className="group">
      <summary className="flex min-h-11 cursor-pointer list-none items-center justify-between gap-2 text-sm font-semibold [&::-webkit-details-marker]:hidden">
        {titulo}
        <ChevronDown
          className="size-4 shrink-0 text-muted-foreground transition-transform group-open:rotate-180"
          aria-hidden
        />
      </summary>
      <div className="grid gap-4 pt-1 pb-1">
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
      </div>
    </details>
  )
}
