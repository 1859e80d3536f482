/*
 * Follows one delivery by its token: useSondeo supplies the latest reading, useMapaDeEntrega turns
 * it into what the map draws, and the text helpers word the card on top. The map reports its own
 * state back through onEstado, which decides whether anything is drawn on it. When there is no
 * usable map, an illustration or a waiting note fills the space, and the card stays in each case.
 */
import { Bike, Check, Clock, LoaderCircle, X } from 'lucide-react'
import { useState } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { hayCalles } from '@/core/mapa/cargarMapas.ts'
import { Mapa } from '@/core/mapa/Mapa.tsx'
import { consultarEntrega } from '@/ordering/seguimiento/consultarEntrega.ts'
import { LigaInvalida } from '@/ordering/seguimiento/LigaInvalida.tsx'
import { haTerminado, renglonDeEntrega, tituloDeEntrega } from '@/ordering/seguimiento/textosDeEntrega.ts'
import { useMapaDeEntrega } from '@/ordering/seguimiento/useMapaDeEntrega.ts'
import { useSondeo } from '@/ordering/seguimiento/useSondeo.ts'
import { IlustracionHastaTuPuerta } from '@/site/ilustraciones/IlustracionHastaTuPuerta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const INTERVALO_ENTREGA = 5_000

/** A delivery on its way: what is known of it on a card, and the driver on the map behind, where there is one. */
export function MapaEntrega({ token }: { readonly token: string }) {
  // This stays at "cargando" when the map is not rendered at all, which is why sinMapa looks at
  // conSuelo too.
  const [mapa, setMapa] = useState<'cargando' | 'listo' | 'fallo'>('cargando')
  const { datos: leidos, fallo } = useSondeo({
    clave: ['entrega-en-vivo', token],
    // The token is part of the key as well, so that readings of two deliveries are kept apart.
    leer: () => consultarEntrega(token),
    cadaMs: INTERVALO_ENTREGA,
  })
  // Null is the answer for a link that leads to no delivery, undefined means nothing read so far.
  // The hooks below get undefined for both; the difference counts again at the early return.
  const datos = leidos ?? undefined
  const dibujo = useMapaDeEntrega(datos, mapa === 'listo')
  const ahora = useAhora(1_000)
  // A driver on a plain ground, with nothing to go to, tells nobody anything.
  const conSuelo = hayCalles() || Boolean(datos?.destino)
  // Either the map failed or there was no ground to draw it on.
  const sinMapa = mapa === 'fallo' || !conSuelo
  // A failed reading comes first. A failed map is mentioned only while there is no delivery data,
  // since after that the card has something better to say.
  const mensaje = fallo
    ? 'No se pudo obtener la ubicación'
    : !datos && mapa === 'fallo'
      ? 'Mapa no configurado'
      : null
  const cancelado = datos?.status === 'cancelled'
  // A message rules out the waiting note, so the two never show together.
  const esperando = !datos?.driver && !haTerminado(datos?.status) && !mensaje
  // This return has to stay below all the hooks, which React needs called in the same order on
  // each render.
  if (leidos === null) return <LigaInvalida />
  // Any status other than cancelled or delivered, an unknown one included, shows the bike.
  const Icono = cancelado ? X : datos?.status === 'delivered' ? Check : Bike
  return (
    <>
      {conSuelo && (
        <Mapa
          aria-label="Mapa de la entrega"
          {...dibujo}
          onEstado={setMapa}
          className={unirClases(
            // The card keeps the upper edge and the way home a corner: neither the driver nor what the map says may lie under them.
            'absolute inset-x-0 top-[calc(6.5rem+env(safe-area-inset-top))] bottom-0 h-auto rounded-none border-0 [&_.leaflet-top]:mt-5 [&_.leaflet-bottom.leaflet-left]:left-18',
            sinMapa && 'bg-background',
          )}
        />
      )}
      {sinMapa && !esperando && datos && !cancelado && (
        <div className="absolute inset-0 grid place-items-center text-enfasis">
          <IlustracionHastaTuPuerta className="size-64" />
        </div>
      )}
      <div className="absolute inset-x-0 top-0 z-10 mx-auto max-w-lg px-4 pt-[calc(1rem+env(safe-area-inset-top))]">
        <section className="sitio-r flex items-center gap-4 border bg-card p-4 shadow-lg">
          <span aria-hidden className="grid size-14 shrink-0 place-items-center rounded-full sitio-lleno">
            <Icono className="size-7" />
          </span>
          <div role="status" className="min-w-0 grow">
            <h1 className="sitio-h text-xl">{tituloDeEntrega(datos?.status)}</h1>
            <p className="mt-0.5 text-sm text-pretty wrap-anywhere text-muted-foreground">
              {renglonDeEntrega(datos, mensaje, ahora)}
            </p>
          </div>
          {!datos && !mensaje && (
            <LoaderCircle aria-label="Cargando" className="size-5 animate-spin text-muted-foreground" />
          )}
        </section>
      </div>
      {esperando && (
        <div className="absolute inset-0 grid place-content-center justify-items-center gap-3 p-8 text-center">
          <Clock aria-hidden className="size-10 stroke-[1.5] text-muted-foreground" />
          <p className="max-w-60 text-pretty text-muted-foreground">
            En cuanto el repartidor salga, lo verás aquí.
          </p>
        </div>
      )}
    </>
  )
}
