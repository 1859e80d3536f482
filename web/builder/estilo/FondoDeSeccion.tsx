/*
 * Draws the design controls for a section other than the opening, starting from the kind of
 * background. That kind decides what follows: a colour, photo or video picker, then text tone and
 * layer unless the theme's own background is used, and a focus point where there is a picture.
 * Banners differ throughout: they have no theme background, start from a photo and keep that photo
 * in their data instead of their style. The kind is worked out again on each render, with nothing
 * stored here.
 */
import { ControlSegmentado } from '@/builder/controles/ControlSegmentado.tsx'
import { ControlCapa } from '@/builder/estilo/ControlCapa.tsx'
import {
  ControlAlineacion,
  ControlAltura,
  ControlTono,
  Rotulado,
} from '@/builder/estilo/ControlesDeTexto.tsx'
import { FONDO_INICIAL, MuestrasFondo } from '@/builder/estilo/MuestrasFondo.tsx'
import type { PanelDisenoSeccionProps } from '@/builder/estilo/PanelDisenoSeccion.tsx'
import { SelectorEnfoque } from '@/builder/estilo/SelectorEnfoque.tsx'
import { CampoFoto } from '@/builder/fotos/CampoFoto.tsx'
import { fotoVisible } from '@/builder/fotos/fotoVisible.ts'
import { SelectorVideoFondo } from '@/builder/videos/SelectorVideoFondo.tsx'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { fuentesVideo } from '@/site/documento/fuentesVideo.ts'

type Fondo = NonNullable<EstiloSeccion['fondo']>

const FONDOS: readonly { readonly v: Fondo; readonly t: string }[] = [
  { v: 'tema', t: 'Del estilo' },
  { v: 'color', t: 'Color' },
  { v: 'imagen', t: 'Foto' },
  { v: 'video', t: 'Video' },
]
/**
 * Without `tema`, since a banner starts from a photo. A banner whose style says `tema` therefore
 * finds no match and is shown as `imagen`.
 */
const FONDOS_BANNER: typeof FONDOS = [
  { v: 'imagen', t: 'Foto' },
  { v: 'video', t: 'Video' },
  { v: 'color', t: 'Color' },
]

/** What lies behind a section, and how its text stands on it. Every section but the page's opening has these. */
export function FondoDeSeccion({ seccion, companyId, onEstilo, onDatos }: PanelDisenoSeccionProps) {
  const { tipo, datos, estilo: e = {} } = seccion
  const esBanner = tipo === 'banner'
  // The default has to be one of the options beside it, because it is what the control shows when
  // nothing valid is stored.
  const [opciones, porOmision] = esBanner ? [FONDOS_BANNER, 'imagen' as const] : [FONDOS, 'tema' as const]
  const fondo = opciones.find(({ v }) => v === e.fondo)?.v ?? porOmision
  // A banner's photo is part of what it says.
  const foto = esBanner ? datos.imagen_url : e.fondo_imagen

  // The default kind is stored as nothing: `imagen` on a banner or `tema` elsewhere removes
  // `fondo`. Colours, photos and videos of the other kinds are left alone, so switching back
  // brings them up again.
  function elegirFondo(elegido: Fondo): void {
    // Choosing a colour background with none stored writes `fondo` and `#111827` in one change, so
    // there is a colour to see at once and a single step takes both back. A colour chosen earlier
    // is kept.
    const sinColor = elegido === 'color' && !e.fondo_color
    onEstilo(
      {
        fondo: elegido === porOmision ? undefined : elegido,
        ...(sinColor && { fondo_color: FONDO_INICIAL }),
      },
      'fondo',
    )
  }

  // The layer's default follows the background: 40 over a photo or video, 0 over a plain colour.
  // It is only what the slider shows while `capa_opacidad` is missing.
  return (
    <>
      <Rotulado nombre="Fondo de la sección">
        <ControlSegmentado
          etiqueta="Fondo de la sección"
          valor={fondo}
          opciones={opciones}
          onCambiar={elegirFondo}
        />
      </Rotulado>
      {fondo === 'tema' && (
        <p className="text-sm text-pretty text-muted-foreground">
          Usa el fondo del estilo general. Elige color, foto o video para que esta sección destaque.
        </p>
      )}
      {fondo === 'color' && (
        <MuestrasFondo
          valor={e.fondo_color}
          onCambiar={(fondo_color) => onEstilo({ fondo_color }, 'fondo-color')}
        />
      )}
      {fondo === 'imagen' && (
        <CampoFoto
          companyId={companyId}
          etiqueta="Foto de fondo"
          valor={foto}
          lugar={`${seccion.id}:${esBanner ? 'imagen_url' : 'fondo_imagen'}`}
          onElegir={(url) =>
            esBanner ? onDatos({ imagen_url: url }) : onEstilo({ fondo_imagen: url }, 'fondo-imagen')
          }
        />
      )}
      {fondo === 'video' && (
        <SelectorVideoFondo
          valor={e.fondo_video}
          lugar={`${seccion.id}:fondo_video`}
          onElegir={(fondo_video) => onEstilo({ fondo_video }, 'video')}
        />
      )}
      {fondo !== 'tema' && <ControlTono e={e} set={onEstilo} />}
      {esBanner && <ControlAltura e={e} set={onEstilo} porOmision="medio" />}
      {(esBanner || tipo === 'texto') && (
        <ControlAlineacion
          e={e}
          set={onEstilo}
          izquierda="A la izquierda"
          porOmision={esBanner ? 'centro' : 'izquierda'}
        />
      )}
      {fondo !== 'tema' && <ControlCapa e={e} set={onEstilo} porOmision={fondo === 'color' ? 0 : 40} />}
      <Enfoque fondo={fondo} foto={foto} e={e} set={onEstilo} />
    </>
  )
}

/** Only where there is a picture to aim at. */
function Enfoque({
  fondo,
  foto,
  e,
  set,
}: {
  readonly fondo: Fondo
  /**
   * Comes from the data or from the style, depending on the section, so it is passed on unchecked
   * and `fotoVisible` decides whether there is something to show.
   */
  readonly foto: unknown
  readonly e: EstiloSeccion
  readonly set: PanelDisenoSeccionProps['onEstilo']
}) {
  // For `tema` and `color` this is false, even if a photo or video from an earlier choice is still
  // stored.
  const url =
    fondo === 'video' ? fuentesVideo(e.fondo_video)?.poster : fondo === 'imagen' && fotoVisible(foto)
  return url && <SelectorEnfoque url={url} e={e} set={set} />
}
