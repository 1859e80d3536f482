import { useState } from 'react'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { esEnVano, motivoDeRechazo, necesitaPin } from '@/pos/sincronizacion/operacionesPorSubir.ts'
import { TituloOperacion } from '@/pos/sincronizacion/TituloOperacion.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

export type AccionOperacion = 'reintentar' | 'diferencia' | 'descartar'

interface OperacionRechazadaProps {
  readonly op: OperacionCola
  readonly enLinea: boolean
  /** Something is being done, here or with another operation. */
  readonly ocupada: boolean
  readonly enCurso: string | null
  readonly onReintentar: (pin?: string) => void
  readonly onDiferencia: () => void
  readonly onDescartar: () => void
}

/** Something that the backend refused, why, and the ways to settle it. */
export function OperacionRechazada({
  op,
  enLinea,
  ocupada,
  enCurso,
  onReintentar,
  onDiferencia,
  onDescartar,
}: OperacionRechazadaProps) {
  const [pin, setPin] = useState('')
  const conPin = necesitaPin(op)
  const nuevoPin = pin.trim()
  const listo = enLinea && !ocupada && (!conPin || nuevoPin !== '')

  return (
    <li className="grid gap-3 rounded-xl border border-destructive/40 bg-destructive/5 p-4">
      <div className="grid gap-1">
        <TituloOperacion op={op} />
        <p className="text-sm text-pretty text-destructive">Motivo: {motivoDeRechazo(op)}</p>
      </div>
      <form
        // On a phone all buttons but the last two take the whole width.
        className="grid grid-cols-[1fr_auto] gap-2 sm:flex sm:flex-wrap max-sm:*:nth-last-[n+3]:col-span-2"
        onSubmit={(evento) => {
          evento.preventDefault()
          if (listo && !esEnVano(op)) onReintentar(conPin ? nuevoPin : undefined)
        }}
      >
        {conPin && (
          <Entrada
            type="password"
            inputMode="numeric"
            autoComplete="off"
            aria-label="PIN correcto para reintentar"
            placeholder="PIN correcto para reintentar"
            value={pin}
            onChange={(evento) => setPin(evento.target.value)}
            className="sm:w-auto sm:min-w-56 sm:flex-1"
          />
        )}
        {!esEnVano(op) && (
          <RequiereInternet activo={!enLinea}>
            <Button
              type="submit"
              disabled={!listo}
              ocupado={enCurso === 'reintentar'}
              className="max-sm:w-full"
            >
              Reintentar
            </Button>
          </RequiereInternet>
        )}
        <RequiereInternet activo={!enLinea}>
          <Button
            variant="outline"
            disabled={!enLinea || ocupada}
            ocupado={enCurso === 'diferencia'}
            className="max-sm:w-full"
            onClick={onDiferencia}
          >
            Registrar como diferencia
          </Button>
        </RequiereInternet>
        <Button
          variant="ghost"
          disabled={ocupada}
          ocupado={enCurso === 'descartar'}
          onClick={onDescartar}
          className="text-destructive hover:bg-destructive/12"
        >
          Descartar
        </Button>
      </form>
    </li>
  )
}
