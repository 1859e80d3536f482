/*
 * Draws the design controls for the page's opening: its arrangement, what lies behind the text and
 * the point of the picture to keep in sight. The current values are read from the section, and
 * changes leave by two ways: `onDatos` for the arrangement and the photo, which are part of the
 * section's data, and `onEstilo` for the rest. The controls for background, height, alignment and
 * layer appear only with the full-screen arrangement, while the focus point depends on there being
 * a picture.
 */
import { ControlSegmentado } from '@/builder/controles/ControlSegmentado.tsx'
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'
import { ControlCapa } from '@/builder/estilo/ControlCapa.tsx'
import { ControlAlineacion, ControlAltura, Rotulado } from '@/builder/estilo/ControlesDeTexto.tsx'
import type { PanelDisenoSeccionProps } from '@/builder/estilo/PanelDisenoSeccion.tsx'
import { SelectorEnfoque } from '@/builder/estilo/SelectorEnfoque.tsx'
import { CampoFoto } from '@/builder/fotos/CampoFoto.tsx'
import { fotoVisible } from '@/builder/fotos/fotoVisible.ts'
import { SelectorVideoFondo } from '@/builder/videos/SelectorVideoFondo.tsx'
import { fuentesVideo } from '@/site/documento/fuentesVideo.ts'

/**
 * Each entry is the value written to `datos.estilo`, then its title and its explanation. The order
 * here is the order on the screen.
 */
const ACOMODOS_PORTADA = [
  ['imagen_completa', 'Fondo a pantalla', 'Foto o video de fondo y el texto encima.'],
  ['dividido', 'Lado a lado', 'Texto a la izquierda, foto a la derecha.'],
  ['centrado', 'Centrado', 'Texto al centro y la foto abajo.'],
] as const

/** How the page's opening looks. */
export function DisenoPortada({ seccion, companyId, onEstilo, onDatos }: PanelDisenoSeccionProps) {
  const { datos, estilo: e = {} } = seccion
  // A missing or unknown arrangement counts as full screen, so the background controls are there
  // for a section in which nothing was chosen yet.
  const acomodo = ACOMODOS_PORTADA.find(([valor]) => valor === datos.estilo)?.[0] ?? 'imagen_completa'
  // Only `video` is ever written by the control below; a photo is the absence of `fondo`, so
  // anything else counts as a photo.
  const conVideo = e.fondo === 'video'
  // A video is aimed at by its poster, a still picture. Without a poster or a photo that can be
  // shown this is empty, and the focus selector is left out.
  const enfocada = conVideo ? fuentesVideo(e.fondo_video)?.poster : fotoVisible(datos.imagen_url)
  // Going from video to photo removes `fondo` alone. The chosen `fondo_video` stays in the style,
  // so going back to video finds it again.
  return (
    <>
      <Rotulado nombre="Acomodo">
        <GrupoOpciones
          etiqueta="Acomodo de la portada"
          valor={acomodo}
          onCambio={(estilo) => onDatos({ estilo })}
          opciones={ACOMODOS_PORTADA.map(([valor, titulo, texto]) => ({
            valor,
            contenido: (
              <>
                <span className="block font-medium">{titulo}</span>
                <span className="block text-muted-foreground">{texto}</span>
              </>
            ),
          }))}
          className="grid gap-2"
          claseOpcion="rounded-xl border px-3 py-2 hover:bg-accent data-[state=checked]:border-foreground data-[state=checked]:inset-ring data-[state=checked]:inset-ring-foreground"
        />
      </Rotulado>
      {acomodo === 'imagen_completa' && (
        <>
          <Rotulado nombre="Fondo">
            <ControlSegmentado
              etiqueta="Fondo de la portada"
              valor={conVideo ? 'video' : 'foto'}
              opciones={[
                { v: 'foto', t: 'Foto' },
                { v: 'video', t: 'Video' },
              ]}
              onCambiar={(fondo) => onEstilo({ fondo: fondo === 'video' ? fondo : undefined }, 'fondo')}
            />
          </Rotulado>
          {conVideo ? (
            <div className="grid gap-2">
              <SelectorVideoFondo
                valor={e.fondo_video}
                lugar={`${seccion.id}:fondo_video`}
                onElegir={(fondo_video) => onEstilo({ fondo_video }, 'video')}
              />
              <p className="text-sm text-muted-foreground">
                La foto de la portada se usa mientras carga el video.
              </p>
            </div>
          ) : (
            <CampoFoto
              companyId={companyId}
              etiqueta="Foto de fondo"
              valor={datos.imagen_url}
              lugar={`${seccion.id}:imagen_url`}
              onElegir={(imagen_url) => onDatos({ imagen_url })}
            />
          )}
          <ControlAltura e={e} set={onEstilo} porOmision="alto" />
          <ControlAlineacion e={e} set={onEstilo} izquierda="Abajo a la izquierda" porOmision="izquierda" />
          <ControlCapa e={e} set={onEstilo} degradado />
        </>
      )}
      {enfocada && <SelectorEnfoque url={enfocada} e={e} set={onEstilo} />}
    </>
  )
}
