/*
 * Arranges the section list, the preview and the editing panel, and connects them to the session.
 * All three stay mounted; the width of the window decides whether they stand in columns or behind
 * tabs. A selection made in the list or the preview travels up through `onElegir` and comes back
 * as `seleccion`, which decides what the third part shows. Changes skip that way and go straight
 * to the session's `cambiar`.
 */
import { Tabs } from 'radix-ui'
import type { Sitio } from '@/builder/documento/Sitio.ts'
import type { EdicionSitio } from '@/builder/editor/EdicionSitio.ts'
import type { Dispositivo } from '@/builder/editor/SelectorDispositivo.tsx'
import { VistaPreviaDispositivo } from '@/builder/editor/VistaPreviaDispositivo.tsx'
import { PanelEstiloSitio } from '@/builder/estilo/PanelEstiloSitio.tsx'
import { ListaSecciones } from '@/builder/secciones/ListaSecciones.tsx'
import { PanelSeccion } from '@/builder/secciones/PanelSeccion.tsx'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

interface PartesEditorProps {
  readonly sitio: Sitio
  readonly contenido: ContenidoEmpresa
  readonly edicion: EdicionSitio
  readonly companyId: string
  readonly nombre: string
  readonly dispositivo: Dispositivo
  readonly seleccion: string | null
  /**
   * Null clears the selection and brings the general style back into the panel.
   */
  readonly onElegir: (id: string | null) => void
  /** The one that is seen where there is room for one only. */
  readonly parte: string
  /**
   * Called by the tabs; the parent changes `parte` by itself too, when a section is selected.
   */
  readonly onParte: (parte: string) => void
}

/**
 * The first of each pair has to match the `value` of a panel below. `EditorVisual` uses `vista`
 * and `editar` as well, so renaming one here alone would leave a tab without its panel.
 */
const PARTES = [
  ['secciones', 'Secciones'],
  ['vista', 'Vista previa'],
  ['editar', 'Editar'],
] as const

/** List, page and panel: side by side, or one at a time where the window is narrow. */
export function PartesEditor({
  sitio,
  contenido,
  edicion,
  companyId,
  nombre,
  dispositivo,
  seleccion,
  onElegir,
  parte,
  onParte,
}: PartesEditorProps) {
  // They can be taken off the object because the session defines them as arrow functions; ordinary
  // methods would lose their `this`.
  const { cambiar, deshacer, rehacer } = edicion
  // Looked up on each render, as an undo may remove the selected section. Then this is undefined,
  // nothing is marked, and the panel falls back to the general style; if a redo brings the section
  // back, it is selected again.
  const seccion = sitio.secciones.find(({ id }) => id === seleccion)
  // Hidden, not taken away: the page in the preview would be loaded anew each time.
  const panel = 'min-h-0 overflow-y-auto overscroll-contain pt-0 max-xl:data-[state=inactive]:hidden'
  // From `xl` on the middle column takes what the sides leave: in a grid of 1440 pixels that is
  // 1440 − 272 − 360 = 808, so a page 1280 wide is shown at about 0.63 of its size. Below that the
  // columns become one, inactive panels are hidden, and the tabs take the second row.
  return (
    <Pestanas
      value={parte}
      onValueChange={onParte}
      className="grid h-full grid-rows-[minmax(0,1fr)_auto] xl:grid-cols-[272px_minmax(0,1fr)_360px] xl:grid-rows-1"
    >
      <PanelPestana forceMount value="secciones" className={`${panel} bg-card xl:border-r`}>
        <ListaSecciones
          sitio={sitio}
          sel={seccion?.id ?? null}
          onElegir={onElegir}
          cambiar={cambiar}
          nombre={nombre}
        />
      </PanelPestana>
      <PanelPestana forceMount value="vista" className={`${panel} bg-muted`}>
        <VistaPreviaDispositivo
          dispositivo={dispositivo}
          sitio={sitio}
          contenido={contenido}
          seleccion={seccion?.id ?? null}
          onElegir={onElegir}
          deshacer={deshacer}
          rehacer={rehacer}
        />
      </PanelPestana>
      {/* A panel of its own for each section: it begins at its top, however far the last one was scrolled. */}
      <PanelPestana
        key={seccion?.id ?? ''}
        forceMount
        value="editar"
        className={`${panel} bg-card xl:border-l`}
      >
        {seccion ? (
          <PanelSeccion
            seccion={seccion}
            companyId={companyId}
            cambiar={cambiar}
            onCerrar={() => onElegir(null)}
          />
        ) : (
          <div className="grid gap-5 p-4">
            <div>
              <h2 className="font-display font-semibold">Estilo general</h2>
              <p className="mt-1 text-sm text-pretty text-muted-foreground">
                Toca una sección en la vista previa (o en la lista) para editarla.
              </p>
            </div>
            <PanelEstiloSitio
              tema={sitio.tema}
              onCambiar={(tema, clave) => cambiar((actual) => ({ ...actual, tema }), clave)}
            />
          </div>
        )}
      </PanelPestana>
      <Tabs.List
        aria-label="Partes del editor"
        className="grid grid-cols-3 border-t bg-card pb-[env(safe-area-inset-bottom)] xl:hidden"
      >
        {PARTES.map(([valor, nombreParte]) => (
          <Pestana key={valor} value={valor} className="h-13 justify-center border-t-2 border-b-0">
            {nombreParte}
          </Pestana>
        ))}
      </Tabs.List>
    </Pestanas>
  )
}
