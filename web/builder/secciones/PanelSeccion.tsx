/*
 * Shows the chosen section in two tabs, content and design, and sends what is edited in either to
 * the site. All edits pass through `editar`, which adds a key to each one, so that the history can
 * take edits with the same key as one step. Photos, gallery changes and styles are merged into the
 * section as it is when they arrive, while the content editor hands over a complete set of data.
 * Nothing is held in state here.
 */
import { X } from 'lucide-react'
import { nombreDeSeccion } from '@/builder/documento/catalogoSecciones.ts'
import { actualizarSeccion } from '@/builder/documento/listaSecciones.ts'
import { limpiarEstilo } from '@/builder/documento/normalizarSitio.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { Cambiar } from '@/builder/editor/EdicionSitio.ts'
import { PanelDisenoSeccion } from '@/builder/estilo/PanelDisenoSeccion.tsx'
import { CampoFoto } from '@/builder/fotos/CampoFoto.tsx'
import { CampoGaleria } from '@/builder/fotos/CampoGaleria.tsx'
import { fotosDeGaleria } from '@/builder/fotos/fotosDeGaleria.ts'
import { PANEL_DE_SECCION, volverALaLista } from '@/builder/secciones/caminoDelTeclado.ts'
import { EditorContenidoSeccion } from '@/builder/secciones/EditorContenidoSeccion.tsx'
import type { DatosSeccion, EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

interface PanelSeccionProps {
  readonly seccion: SeccionSitio
  readonly companyId: string
  readonly cambiar: Cambiar
  readonly onCerrar: () => void
}

/** What one section says, and how it looks. */
export function PanelSeccion({ seccion, companyId, cambiar, onCerrar }: PanelSeccionProps) {
  const { id, tipo } = seccion

  /** Changes the section as it is when this is called: a photo may arrive long after other fields were typed. */
  function editar(clave: string, cambio: (actual: SeccionSitio) => SeccionSitio): void {
    // The id is part of the key, so typing a title in one section and then in another stays two
    // steps.
    cambiar((sitio) => actualizarSeccion(sitio, id, cambio), `${id}:${clave}`)
  }
  // The first field names the step: `{ imagen_url }` is filed under the section's id and
  // `imagen_url`. Fields that are not given keep their values.
  const ponerDatos = (datos: Partial<DatosSeccion>) =>
    editar(Object.keys(datos)[0] ?? 'datos', (actual) => ({
      ...actual,
      datos: { ...actual.datos, ...datos },
    }))

  // Merges the new values into the style there is. If `limpiarEstilo` leaves nothing, the section
  // loses its `estilo` key altogether and does not keep an empty one.
  function ponerEstilo(estilo: EstiloSeccion, etiqueta: string): void {
    // The prefix keeps a style's step apart from that of a content field with the same name.
    editar(`estilo:${etiqueta}`, ({ estilo: anterior, ...resto }) => {
      const limpio = limpiarEstilo({ ...anterior, ...estilo })
      return limpio ? { ...resto, estilo: limpio } : resto
    })
  }

  return (
    <Pestanas id={PANEL_DE_SECCION} defaultValue="contenido">
      <div className="sticky top-0 z-10 bg-card px-4 pt-3">
        <div className="flex items-start gap-2">
          <div className="min-w-0 flex-1 py-2">
            <h2 className="font-display font-semibold">{nombreDeSeccion(tipo)}</h2>
            {seccion.visible === false && (
              <p className="text-sm text-muted-foreground">Oculta: no se ve en tu sitio.</p>
            )}
          </div>
          <BotonIcono
            icono={X}
            etiqueta="Volver al estilo general"
            onClick={() => {
              // Has to come before `onCerrar`: it finds the section in the list by its
              // `aria-current`, which is gone once the section is no longer chosen.
              volverALaLista()
              onCerrar()
            }}
            className="-mr-2"
          />
        </div>
        <ListaPestanas>
          <Pestana value="contenido">Contenido</Pestana>
          <Pestana value="diseno">Diseño</Pestana>
        </ListaPestanas>
      </div>
      <PanelPestana value="contenido" className="p-4 pt-5">
        <EditorContenidoSeccion
          seccion={seccion}
          fotos={[]}
          onCambiar={(datos) =>
            editar(campoCambiado(seccion.datos, datos), (actual) => ({ ...actual, datos }))
          }
          renderFoto={(valor) => (
            <CampoFoto
              companyId={companyId}
              valor={valor}
              etiqueta={tipo === 'hero' ? 'Foto de la portada' : 'Foto'}
              lugar={`${id}:imagen_url`}
              onElegir={(imagen_url) => ponerDatos({ imagen_url })}
            />
          )}
          renderGaleria={(fotos) => (
            <CampoGaleria
              companyId={companyId}
              valor={fotos}
              lugar={`${id}:imagenes`}
              onCambiar={(cambio) =>
                editar('imagenes', (actual) => ({
                  ...actual,
                  datos: { ...actual.datos, imagenes: cambio(fotosDeGaleria(actual.datos.imagenes)) },
                }))
              }
            />
          )}
        />
      </PanelPestana>
      <PanelPestana value="diseno" className="p-4 pt-5">
        <PanelDisenoSeccion
          seccion={seccion}
          companyId={companyId}
          onEstilo={ponerEstilo}
          onDatos={ponerDatos}
        />
      </PanelPestana>
    </Pestanas>
  )
}

/** The field that differs, so that typing in it is one step back. */
function campoCambiado(antes: DatosSeccion, despues: DatosSeccion): string {
  // Compared as JSON because lists and objects may be rebuilt with equal content, which `!==`
  // alone would take for a change. Only the first field that differs counts.
  const cambiado = Object.keys(despues).find(
    (campo) => JSON.stringify(despues[campo]) !== JSON.stringify(antes[campo]),
  )
  // Reached when nothing differs, or when a field was merely taken out, since only the keys of
  // `despues` are looked at.
  return cambiado ?? 'datos'
}
