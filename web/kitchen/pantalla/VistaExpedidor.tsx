import { Check, ChevronLeft, ChevronRight, Undo2 } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import type { CocinaEnVivo } from '@/kitchen/comandas/CocinaEnVivo.ts'
import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'
import type { DatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'
import { DialogoReabrir } from '@/kitchen/pantalla/DialogoReabrir.tsx'
import { SinComandas } from '@/kitchen/pantalla/SinComandas.tsx'
import { TarjetaExpedidor } from '@/kitchen/pantalla/TarjetaExpedidor.tsx'
import { estiloRejilla } from '@/kitchen/pantalla/tarjeta.ts'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

interface VistaExpedidorProps {
  readonly cocina: CocinaEnVivo
  readonly comandas: readonly ComandaPantalla[]
  readonly leidas: boolean
  readonly tachados: ReadonlySet<string>
  readonly terminando: boolean
  readonly datos: DatosEstacion
}

/** A finger that presses twice does so within this time. Longer, and a quick cook's next "Listo" would be lost. */
const REPOSO_MS = 250

function mostrar(tarjeta: HTMLLIElement | null) {
  tarjeta?.scrollIntoView({ block: 'nearest' })
}

/** The rounds for whoever crosses dishes off and hands them out. */
export function VistaExpedidor({
  cocina,
  comandas,
  leidas,
  tachados,
  terminando,
  datos,
}: VistaExpedidorProps) {
  const [reabriendo, setReabriendo] = useState(false)
  const { lugar, recienLlegada, elegir, irA } = useSeleccion(comandas)
  const elegida = comandas[lugar]
  const varias = comandas.length > 1
  // What slides under a finger that is on its way, or that has just pressed "Entrar", would be crossed off and never made.
  const recienMovidas = useRecienLlegado(REPOSO_MS, `${useMudanzas(comandas)}`)
  return (
    <>
      <main
        className={unirClases('min-h-0 flex-1 overflow-y-auto p-3', recienMovidas && 'pointer-events-none')}
      >
        {comandas.length === 0 ? (
          <SinComandas leidas={leidas} texto="Las nuevas comandas aparecerán aquí" />
        ) : (
          <ul className={estiloRejilla}>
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
      <footer className="flex items-stretch gap-2 border-t bg-card p-2 pb-[max(0.5rem,env(safe-area-inset-bottom))] [&_button]:h-18">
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
          ocupado={terminando}
          disabled={!elegida || recienLlegada}
          onClick={() => elegida && cocina.marcarListo(elegida)}
          className="min-w-0 flex-1 bg-emerald-700 px-1 text-2xl font-extrabold text-white inset-ring-0 hover:bg-emerald-700"
        >
          {!terminando && <Check aria-hidden strokeWidth={3} />}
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
      {reabriendo && <DialogoReabrir cocina={cocina} onCerrar={() => setReabriendo(false)} />}
    </>
  )
}

/** How often rounds have changed their place. The next one joins at the end and moves none: nobody waits for that. */
function useMudanzas(comandas: readonly ComandaPantalla[]): number {
  const orden = comandas.map(({ id }) => id).join()
  const [previa, setPrevia] = useState({ orden, mudanzas: 0 })
  if (orden !== previa.orden) {
    const siguen = previa.orden !== '' && orden.startsWith(previa.orden)
    setPrevia({ orden, mudanzas: previa.mudanzas + (siguen ? 0 : 1) })
  }
  return previa.mudanzas
}

/** The chosen round; when it is gone, the one that took its place. */
function useSeleccion(comandas: readonly ComandaPantalla[]) {
  const [{ id, lugar: ultimo, recienLlegada }, setSeleccion] = useState({
    id: comandas[0]?.id,
    lugar: 0,
    recienLlegada: false,
  })
  const hallada = comandas.findIndex((comanda) => comanda.id === id)
  const lugar = hallada >= 0 ? hallada : Math.max(0, Math.min(ultimo, comandas.length - 1))
  const actual = comandas[lugar]?.id
  // Whoever looks at a round keeps it when others come and go before it.
  if (actual !== id || lugar !== ultimo) {
    setSeleccion({ id: actual, lugar, recienLlegada: recienLlegada || actual !== id })
  }

  // A round leaves by itself when its last dish is crossed off: "Listo", pressed next, would finish another one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round that takes the place starts the time anew
  useEffect(() => {
    if (!recienLlegada) return
    const reloj = setTimeout(() => setSeleccion((previa) => ({ ...previa, recienLlegada: false })), REPOSO_MS)
    return () => clearTimeout(reloj)
  }, [recienLlegada, id])

  const elegir = useCallback(
    (elegida: string) => setSeleccion((previa) => ({ ...previa, id: elegida, recienLlegada: false })),
    [],
  )
  const irA = (otro: number) => {
    const destino = comandas.at(otro % comandas.length)
    if (destino) elegir(destino.id)
  }
  return { lugar, recienLlegada, elegir, irA }
}
