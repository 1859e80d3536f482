/*
 * Gets a point for the delivery address from the customer himself, by the position of his device,
 * a touch on the map or a dragged pin. These ways all end in `entrega.marcar`, with a flag that
 * says whether the point is only approximate. The marked point is not kept here: it comes back
 * through `formulario` and is then drawn as the pin. The map also shows the branches that have a
 * delivery zone, and the zone of one of them.
 */
import { LocateFixed } from 'lucide-react'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { hayCalles } from '@/core/mapa/cargarMapas.ts'
import type { MarcaDeMapa } from '@/core/mapa/datosDeMapa.ts'
import { Mapa } from '@/core/mapa/Mapa.tsx'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { poligonoZona } from '@/ordering/entrega/zonaDeReparto.ts'
import { urlBusquedaMapa } from '@/site/mapas.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** A device that is less sure may stand in another street. */
const MARGEN_PARA_LLEGAR_M = 100

/** Lets the customer show where an address is that no map service knows. */
export function MarcarEnMapa({ formulario }: { readonly formulario: FormularioCheckout }) {
  const { entrega, sucursales } = formulario
  const { marcar } = entrega
  // A point that was not marked by hand counts as none here, so the pin, the first text and the
  // link to the map all wait for a mark.
  const punto = entrega.marcada ? entrega.punto : null
  const conZona = sucursales.todas.filter(({ delivery_zone }) => poligonoZona(delivery_zone))
  // The chosen branch goes first if it has a zone, else the first branch with one. Where there is
  // none, the note about the dark point is left out.
  const quienReparte = conZona.find(({ id }) => id === sucursales.elegida?.id) ?? conZona[0]
  const zona = poligonoZona(quienReparte?.delivery_zone)

  const [buscando, estoyAhi] = useTarea(async () => {
    const lugar = await pedirUbicacion()
    if (!lugar) return avisar.error('No se pudo obtener tu ubicación. Revisa el permiso o toca el mapa.')
    const { lat, lng, margen } = lugar
    // Written as a negated `<=` so that a margin that is no number counts as approximate too: 40
    // gives false, 250 and NaN give true.
    marcar({ lat, lng, aproximado: !(margen <= MARGEN_PARA_LLEGAR_M) })
  })

  // Where no streets are shown nobody hits his own door.
  const senalar = ({ lat, lng }: Punto) => marcar({ lat, lng, aproximado: !hayCalles() })

  // Branches without a place give no mark. The test is for null, so a coordinate of 0 would still
  // count.
  const marcas: MarcaDeMapa[] = conZona.flatMap(({ id, name, lat, lng }) =>
    lat === null || lng === null
      ? []
      : [{ id, lugar: { lat, lng }, titulo: name, radio: 8, color: '#374058' }],
  )
  // The only mark with `onMover`, so the branches stay fixed while this pin can be dragged.
  if (punto) marcas.push({ id: 'entrega', lugar: punto, titulo: 'Tu dirección', onMover: senalar })

  return (
    <section aria-label="Marca tu dirección" className="grid gap-3 rounded-xl border p-4">
      <p className="text-sm text-pretty">
        {punto
          ? 'Si no es ahí, toca el lugar correcto en el mapa.'
          : 'También puedes marcar tú dónde es: comparte tu ubicación si estás ahí, o toca el mapa.'}
      </p>
      <Button variant="outline" ocupado={buscando} onClick={estoyAhi} className="justify-self-start">
        {!buscando && <LocateFixed aria-hidden />}
        <span>Estoy en esa dirección</span>
      </Button>
      <Mapa
        aria-label="Mapa para marcar tu dirección"
        vista={{ puntos: zona ?? [], zoom: 14 }}
        zona={zona}
        marcas={marcas}
        onToque={senalar}
        className="h-64"
      />
      <p className="text-xs text-pretty text-muted-foreground">
        {quienReparte && `El punto oscuro es ${quienReparte.name}; el área, hasta donde llevamos pedidos. `}
        {punto && (
          <a
            href={urlBusquedaMapa(`${punto.lat},${punto.lng}`)}
            target="_blank"
            rel="noreferrer"
            className="font-medium text-enfasis underline underline-offset-4"
          >
            Ver en Google Maps si es ahí
            <span className="sr-only"> (se abre en otra pestaña)</span>
          </a>
        )}
      </p>
    </section>
  )
}
