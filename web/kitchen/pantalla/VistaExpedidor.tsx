import { Check, ChevronLeft, ChevronRight, Undo2 } from 'lucide-react'
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react'
import type { CocinaEnVivo } from '@/kitchen/comandas/CocinaEnVivo.ts'
import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'
import type { DatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'
import { DialogoReabrir } from '@/kitchen/pantalla/DialogoReabrir.tsx'
import { SinComandas } from '@/kitchen/pantalla/SinComandas.tsx'
import { TarjetaExpedidor } from '@/kitchen/pantalla/TarjetaExpedidor.tsx'
import { estiloTablero, tablero } from '@/kitchen/pantalla/tablero.ts'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

interface VistaExpedidorProps {
  readonly cocina: CocinaEnVivo
  readonly comandas: readonly ComandaPantalla[]
  readonly leidas: boolean
  readonly tachados: ReadonlySet<string>
  readonly datos: DatosEstacion
}

/** A finger that presses twice does so within this time. A quick cook's next "Listo" comes soon after it. */
const DOBLE_MS = 200
/**
 * After "Listo" the button rests at least this long: whoever presses it again for want of an answer sees the next round
 * first.
 */
const TRAS_LISTO_MS = 100
/** After a round has left by itself, "Listo" rests for as long as a finger on its way to it needs to notice. */
const TRAS_IRSE_SOLA_MS = 800

/** The rounds for whoever crosses dishes off and hands them out. */
export function VistaExpedidor({ cocina, comandas, leidas, tachados, datos }: VistaExpedidorProps) {
  const [reabriendo, setReabriendo] = useState(false)
  const listo = useRef<Pulsacion>(null)
  const { lugar, recienLlegada, elegir, irA } = useSeleccion(comandas, listo)
  const elegida = comandas[lugar]
  const varias = comandas.length > 1
  const tarjetaElegida = useRef<HTMLLIElement>(null)
  const mostrar = useCallback((tarjeta: HTMLLIElement | null) => {
    tarjeta?.scrollIntoView({ block: 'nearest' })
    tarjetaElegida.current = tarjeta
  }, [])
  // "Listo" is disabled for a moment when its round leaves, and loses the focus: whoever works with the keyboard would
  // begin at the top of the page again.
  useEffect(() => {
    if (!listo.current || comandas.some(({ id }) => id === listo.current?.id)) return
    listo.current = null
    tarjetaElegida.current?.querySelector('button')?.focus({ preventScroll: true })
  }, [comandas])

  function terminar(): void {
    if (!elegida) return
    listo.current = { id: elegida.id, en: performance.now() }
    void cocina.marcarListo(elegida)
  }
  // A dish under a finger that has just pressed "Entrar" would be crossed off and never made.
  const recienLlegadas = useRecienLlegado(DOBLE_MS, `${comandas.length > 0}`)
  return (
    <>
      <main
        className={unirClases('min-h-0 flex-1 overflow-y-auto p-3', recienLlegadas && 'pointer-events-none')}
      >
        {comandas.length === 0 ? (
          <SinComandas leidas={leidas} texto="Las nuevas comandas aparecerán aquí" />
        ) : (
          <ul ref={tablero} className={estiloTablero}>
            {comandas.map((comanda, i) => (
              <TarjetaExpedidor
                key={comanda.id}
                ref={comanda === elegida ? mostrar : null}
                comanda={comanda}
                lugar={i + 1}
                tachados={tachados}
                datos={datos}
                elegida={comanda === elegida}
                elegir={elegir}
                tachar={cocina.tacharPlatillo}
              />
            ))}
          </ul>
        )}
      </main>
      <footer
        data-pie-de-cocina
        className="order-2 flex items-stretch gap-2 border-t bg-card p-2 pb-[max(0.5rem,env(safe-area-inset-bottom))] [&_button]:h-18"
      >
        <Button
          variant="secondary"
          aria-label="Comanda anterior"
          disabled={!varias}
          onClick={() => irA(lugar - 1)}
          className="w-14 px-0 text-2xl sm:w-24"
        >
          <ChevronLeft aria-hidden />
        </Button>
        <p className="grid min-w-12 place-items-center text-lg whitespace-nowrap sm:min-w-16 sm:text-xl font-bold tabular-nums">
          {elegida ? `${lugar + 1} / ${comandas.length}` : '0'}
        </p>
        <Button
          variant="secondary"
          aria-label="Comanda siguiente"
          disabled={!varias}
          onClick={() => irA(lugar + 1)}
          className="w-14 px-0 text-2xl sm:w-24"
        >
          <ChevronRight aria-hidden />
        </Button>
        <Button
          disabled={!elegida || recienLlegada}
          onClick={terminar}
          className="min-w-0 flex-1 bg-emerald-700 px-1 text-2xl font-extrabold text-white inset-ring-0 hover:bg-emerald-700"
        >
          <Check aria-hidden strokeWidth={3} />
          Listo
        </Button>
        <Button
          variant="outline"
          onClick={() => setReabriendo(true)}
          className="text-lg max-sm:w-14 max-sm:px-0"
        >
          <Undo2 aria-hidden />
          <span className="max-sm:sr-only">Reabrir</span>
        </Button>
      </footer>
      {reabriendo && (
        <DialogoReabrir cocina={cocina} comandas={comandas} onCerrar={() => setReabriendo(false)} />
      )}
    </>
  )
}

interface Pulsacion {
  /** The round that was finished. */
  readonly id: string
  readonly en: number
}

interface Seleccion {
  readonly id: string | undefined
  readonly lugar: number
  /** The round that stood here before, while "Listo" still rests because of the change. */
  readonly tras?: string | undefined
}

/** The chosen round; when it is gone, the one that took its place. `listo`: how "Listo" was pressed last. */
function useSeleccion(comandas: readonly ComandaPantalla[], listo: RefObject<Pulsacion | null>) {
  const [{ id, lugar: ultimo, tras }, setSeleccion] = useState<Seleccion>({
    id: comandas[0]?.id,
    lugar: 0,
  })
  const hallada = comandas.findIndex((comanda) => comanda.id === id)
  const lugar = hallada >= 0 ? hallada : Math.max(0, Math.min(ultimo, comandas.length - 1))
  const actual = comandas[lugar]?.id
  // The chosen round stays chosen when others before it come or go.
  if (actual !== id || lugar !== ultimo) setSeleccion({ id: actual, lugar, tras: actual === id ? tras : id })

  // A round leaves by itself when its last dish is crossed off: a press on "Listo" that was meant for it would finish
  // the next one.
  useEffect(() => {
    if (!tras) return
    const desdeListo = listo.current?.id === tras ? performance.now() - listo.current.en : null
    const espera = desdeListo === null ? TRAS_IRSE_SOLA_MS : Math.max(DOBLE_MS - desdeListo, TRAS_LISTO_MS)
    const reloj = setTimeout(() => setSeleccion(({ id, lugar }) => ({ id, lugar })), espera)
    return () => clearTimeout(reloj)
  }, [tras, listo])

  const elegir = useCallback((elegida: string) => setSeleccion(({ lugar }) => ({ id: elegida, lugar })), [])
  const irA = (otro: number) => {
    const destino = comandas.at(otro % comandas.length)
    if (destino) elegir(destino.id)
  }
  return { lugar, recienLlegada: tras !== undefined, elegir, irA }
}
