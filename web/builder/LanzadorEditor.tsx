/*
 * Draws the card from which the site's editor is opened, with a line on how the site stands. The
 * address holds whether the editor is open (`editor=1`), while a section asked for there is moved
 * into state and handed to the editor. Opening takes the status line away and closing mounts it
 * again. The line turns the stored draft and published design into a colour and a sentence.
 */
import {
  ExternalLink,
  Film,
  History,
  LayoutTemplate,
  MonitorSmartphone,
  MousePointerClick,
  Palette,
} from 'lucide-react'
import { lazy, Suspense, useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { mismoSitio } from '@/builder/documento/normalizarSitio.ts'
import { leerSitio } from '@/builder/documento/Sitio.ts'
import { cargarEstadoSitio, type EstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useRecargarContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { TIPOS_SECCION, type TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import { Button } from '@/ui/Button.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/**
 * Its code is fetched when the editor is first shown, so the card itself does not wait for it.
 */
const EditorVisual = lazy(() => import('@/builder/editor/EditorVisual.tsx'))

/**
 * Pairs of icon and text. The text is also the key of its list item, so no two may be the same.
 */
const VENTAJAS = [
  [MousePointerClick, 'Toca una parte del sitio para editarla'],
  [Film, 'Fondos con video, foto o color en cualquier sección'],
  [Palette, 'Capa de color con opacidad y tipografías'],
  [MonitorSmartphone, 'Vista en computadora, tableta y celular'],
  [History, 'Deshacer, historial de versiones y publicar'],
] as const

/** Says how the site stands, and opens its editor over the page. The address keeps it open through a reload. */
export function LanzadorEditor({ empresa }: { readonly empresa: string | null }) {
  const { company, refresh } = useTenant()
  const recargarContenido = useRecargarContenidoEmpresa()
  const [parametros, fijarParametros] = useSearchParams()
  const abierto = parametros.get('editor') === '1'
  // Undefined without a slug. The link to the site is then left out, and the status does not say
  // that the site is online.
  const urlSitio = company?.slug ? urlRestaurante(company.slug) : undefined

  // As long as this is in the address the editor is not mounted. It therefore has the section in
  // `buscada` from its first render on.
  const pedida = parametros.get('seccion')
  // Holds the section after it has left the address, until the editor closes.
  const [buscada, setBuscada] = useState<TipoSeccion | null>(null)
  // In the address, it would be added again by each reload, also once its owner has deleted it.
  const tomarPedida = useEffectEvent(() => {
    // Only a known type is taken. Any other value becomes null, and is removed from the address
    // all the same.
    setBuscada(TIPOS_SECCION.find((tipo) => tipo === pedida) ?? null)
    // Changes are made on a copy, which keeps the other parameters: `editor=1` beside `seccion`
    // stays, and the editor opens.
    const nuevos = new URLSearchParams(parametros)
    nuevos.delete('seccion')
    fijarParametros(nuevos, { replace: true })
  })
  // Runs when the asked section changes, not with every change of the address, because the effect
  // event reads the current parameters without being a dependency. Once the section is deleted,
  // `pedida` is null and nothing more happens.
  useEffect(() => {
    if (pedida) tomarPedida()
  }, [pedida])

  function abrir() {
    const nuevos = new URLSearchParams(parametros)
    nuevos.set('editor', '1')
    // No entry of its own in the way back: the editor lies over the page as a layer, which has one already.
    fijarParametros(nuevos, { replace: true })
  }
  function cerrar() {
    const nuevos = new URLSearchParams(parametros)
    nuevos.delete('editor')
    // Without this, the next opening would be handed the same section again.
    setBuscada(null)
    fijarParametros(nuevos, { replace: true })
  }

  return (
    <Tarjeta className="grid max-w-3xl gap-5 sm:p-8">
      <div className="grid gap-2">
        <h2 className="text-lg font-semibold text-balance sm:text-xl">
          Diseña tu sitio como quieras, en vivo
        </h2>
        <p className="text-pretty text-muted-foreground">
          Agrega, ordena y oculta secciones; cambia textos, fotos, colores y estilo, y mira el resultado al
          instante en computadora, tableta o celular. Tus clientes no ven nada hasta que publicas.
        </p>
      </div>
      {/* Read anew each time the editor has closed. Its place is kept, so that the buttons do not move. */}
      <div className="min-h-6">
        {empresa && !abierto && <EstadoDelSitio empresa={empresa} tieneDireccion={Boolean(urlSitio)} />}
      </div>
      <div className="flex flex-wrap gap-2">
        <Button size="lg" disabled={!empresa} onClick={abrir} className="max-sm:w-full">
          <LayoutTemplate aria-hidden />
          Abrir el editor
        </Button>
        {urlSitio && (
          <Button asChild size="lg" variant="outline" className="max-sm:w-full">
            <a href={urlSitio} target="_blank" rel="noreferrer">
              <ExternalLink aria-hidden />
              Ver mi sitio
            </a>
          </Button>
        )}
      </div>
      <ul className="grid gap-x-6 gap-y-3 border-t pt-5 text-sm sm:grid-cols-2">
        {VENTAJAS.map(([Icono, texto]) => (
          <li key={texto} className="flex items-start gap-3">
            <Icono aria-hidden className="size-5 shrink-0 text-muted-foreground" strokeWidth={1.75} />
            {texto}
          </li>
        ))}
      </ul>
      {abierto && empresa && !pedida && (
        <Suspense fallback={<div className="fixed inset-0 z-40 bg-background">{<PaginaCargando />}</div>}>
          <EditorVisual
            companyId={empresa}
            nombre={company?.name ?? ''}
            colores={{
              primario: company?.branding.primary_color,
              secundario: company?.branding.secondary_color,
            }}
            urlSitio={urlSitio}
            buscada={buscada}
            onCerrar={cerrar}
            onPublicado={() => {
              // What was published changes the company's content and may change its data, so both
              // are asked for anew. Neither is waited for, and the editor stays open meanwhile.
              void recargarContenido(empresa)
              void refresh()
            }}
          />
        </Suspense>
      )}
    </Tarjeta>
  )
}

interface EstadoDelSitioProps {
  readonly empresa: string
  /**
   * Matters only while no design is published: it tells a site that is online with the basic
   * design from one without an address.
   */
  readonly tieneDireccion: boolean
}

/**
 * Reads when it is mounted. The card leaves it out while the editor is open, so the words shown
 * after closing take in what was done there.
 */
function EstadoDelSitio({ empresa, tieneDireccion }: EstadoDelSitioProps) {
  // The company is part of the key, so that one company's state is not shown for another.
  const { datos } = useLectura({ clave: ['estado-sitio', empresa], leer: () => cargarEstadoSitio(empresa) })
  // Without data there is no line at all, rather than a guess; the card keeps its height free.
  if (!datos) return null
  const { tono, texto } = comoEstaElSitio(datos, tieneDireccion)
  return (
    <ChipEstado tono={tono}>
      <span className="whitespace-normal">{texto}</span>
    </ChipEstado>
  )
}

/**
 * The order decides. Unpublished changes come first, since a site can be published and have a
 * newer draft at the same time.
 */
function comoEstaElSitio(
  { borrador, publicado }: Pick<EstadoSitio, 'borrador' | 'publicado'>,
  tieneDireccion: boolean,
) {
  // Both sides go through leerSitio, so that they are compared in the same form. A draft that
  // equals the published design is no change and falls through to the next case.
  if (borrador && !mismoSitio(leerSitio(borrador), publicado && leerSitio(publicado))) {
    return { tono: 'alerta', texto: 'Tienes cambios sin publicar' } as const
  }
  if (publicado) return { tono: 'exito', texto: 'Tu sitio está publicado' } as const
  if (tieneDireccion) {
    // No design of its own is published, but the address already shows something. The colour is
    // therefore that of success, not the neutral one.
    const texto = 'Tu sitio ya está en línea con el diseño básico; aquí lo personalizas'
    return { tono: 'exito', texto } as const
  }
  return { tono: 'neutro', texto: 'Todavía no publicas un diseño: empieza con una plantilla' } as const
}
