/*
 * Lists the areas, templates and tasks that make up the checklists in three tabs, and lets each be
 * added, edited or deleted. Adding and editing only ask for a dialog through onAbrir, with null in
 * place of the row for a new one. Deleting happens here: the row is removed, the outcome
 * announced, and onCambio called after success. The lists come in as props and are never altered
 * locally, so a deleted row stays on screen until the owner hands in new ones.
 */
import { Camera, FileText, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import { etiquetaDe, FRECUENCIAS, TIPOS } from '@/admin/checklists/configuracion/etiquetas.ts'
import { FilaConfigurada } from '@/admin/checklists/configuracion/FilaConfigurada.tsx'
import { pideFotos, pideTexto } from '@/admin/checklists/evidencia.ts'
import type { Checklists } from '@/admin/checklists/leerChecklists.ts'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import { EN_USO } from '@/core/backend/codigosDeRechazo.ts'
import { borrarFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

interface ConfiguracionChecklistsProps {
  /**
   * The three lists side by side; templates point to their area by area_id, and tasks to their
   * template by template_id.
   */
  readonly checklists: Checklists
  /**
   * For tasks the dialog also gets the template's id, since a new task has no row to take it from.
   */
  readonly onAbrir: (dialogo: Abierto) => void
  /**
   * Called after a successful deletion only; what is saved in a dialog does not pass through here.
   */
  readonly onCambio: () => void
}

/** What there is to tick off: areas, their templates, and the tasks of each. */
export function ConfiguracionChecklists({ checklists, onAbrir, onCambio }: ConfiguracionChecklistsProps) {
  const { areas, plantillas, tareas } = checklists

  // Shared by all three kinds. `cosa` is the Spanish noun that opens the success message, and has
  // to be feminine to agree with "eliminada", as Área, Plantilla and Tarea are.
  async function eliminar(
    tabla: 'checklist_areas' | 'checklist_templates' | 'checklist_tasks',
    id: string,
    cosa: string,
  ): Promise<void> {
    const error = await borrarFila(tabla, id)
    if (error) {
      // EN_USO gets a sentence of its own that names the cause, assigned checklists; other errors
      // are put into words by mensajeDeError.
      const descripcion = error.code === EN_USO ? 'Hay checklists asignados con ella.' : mensajeDeError(error)
      // Leaves here, so that a refused deletion neither announces success nor calls onCambio.
      return avisar.error('Error al eliminar', { descripcion })
    }
    avisar.exito(`${cosa} eliminada`)
    onCambio()
  }

  // `suyas` is the number of templates in the area, already counted for the row.
  async function eliminarArea(id: string, suyas: number): Promise<void> {
    // Stops before any request. With two templates the user is told that there are two, and with
    // none the deletion goes ahead.
    if (suyas > 0)
      return avisar.error(
        `No se puede eliminar. Hay ${cuantos(suyas, 'plantilla asignada', 'plantillas asignadas')}.`,
      )
    await eliminar('checklist_areas', id, 'Área')
  }

  // The tabs run in the order in which things have to exist. Without areas the button for a new
  // template is disabled and the empty list says to create an area first; tasks can only be added
  // under a template.
  return (
    <Pestanas defaultValue="areas">
      <ListaPestanas interior>
        <Pestana value="areas">Áreas</Pestana>
        <Pestana value="templates">Plantillas</Pestana>
        <Pestana value="tasks">Tareas</Pestana>
      </ListaPestanas>
      <PanelPestana value="areas">
        <Seccion
          titulo="Áreas de Checklist"
          vacio={areas.length === 0 && 'No hay áreas creadas. Crea una para comenzar.'}
          boton={<Nuevo onClick={() => onAbrir({ tipo: 'area', area: null })}>Nueva Área</Nuevo>}
        >
          {areas.map((area) => {
            // Counted once and used twice: as the figure in the row, and as the guard when the
            // area is deleted. Inactive templates count too.
            const suyas = plantillas.filter(({ area_id }) => area_id === area.id).length
            // Deletes through eliminarArea and not directly, unlike the rows of the other tabs,
            // because an area with templates must be kept.
            return (
              <FilaConfigurada
                key={area.id}
                nombre={area.name}
                color={area.color}
                descripcion={area.description}
                datos={
                  <>
                    {cuantos(suyas, 'plantilla')}
                    <Vigencia activa={area.is_active} />
                  </>
                }
                onEditar={() => onAbrir({ tipo: 'area', area })}
                onEliminar={() => eliminarArea(area.id, suyas)}
              />
            )
          })}
        </Seccion>
      </PanelPestana>
      <PanelPestana value="templates">
        <Seccion
          titulo="Plantillas de Checklist"
          vacio={
            plantillas.length === 0 &&
            (areas.length === 0 ? 'Primero crea un área.' : 'No hay plantillas creadas.')
          }
          boton={
            <Nuevo
              disabled={areas.length === 0}
              onClick={() => onAbrir({ tipo: 'plantilla', plantilla: null })}
            >
              Nueva Plantilla
            </Nuevo>
          }
        >
          {plantillas.map((plantilla) => (
            <FilaConfigurada
              key={plantilla.id}
              nombre={plantilla.name}
              color={plantilla.area?.color}
              descripcion={plantilla.description}
              datos={
                <>
                  <span>{plantilla.estimated_duration_minutes} min</span>
                  {plantilla.due_time && <span>Límite: {plantilla.due_time}</span>}
                  <span>
                    {cuantos(
                      tareas.filter(({ template_id }) => template_id === plantilla.id).length,
                      'tarea',
                    )}
                  </span>
                  {plantilla.requires_supervisor_approval && (
                    <Insignia tono="espera">Requiere aprobación</Insignia>
                  )}
                  <Insignia>{etiquetaDe(TIPOS, plantilla.type)}</Insignia>
                  <Insignia>{etiquetaDe(FRECUENCIAS, plantilla.frequency)}</Insignia>
                  <Vigencia activa={plantilla.is_active} />
                </>
              }
              onEditar={() => onAbrir({ tipo: 'plantilla', plantilla })}
              onEliminar={() => eliminar('checklist_templates', plantilla.id, 'Plantilla')}
            />
          ))}
        </Seccion>
      </PanelPestana>
      <PanelPestana value="tasks" className="grid max-w-4xl grid-cols-[minmax(0,1fr)] gap-4">
        <h2 className="font-semibold">Tareas por Plantilla</h2>
        {plantillas.length === 0 && <Nada>No hay plantillas. Primero crea áreas y plantillas.</Nada>}
        {plantillas.map(({ id: plantilla, name, area }) => {
          // The filter keeps the order of `tareas`, and that order gives the numbers shown: the
          // task at index 0 is marked "1.", the next "2.". The numbers are places within this
          // template, not stored values.
          const suyas = tareas.filter(({ template_id }) => template_id === plantilla)
          // A template without tasks still gets its section, as its header holds the button that
          // adds the first one. A row's details are false for a task that is neither critical nor
          // asks for evidence, so no empty fragment is passed.
          return (
            <section key={plantilla} className="rounded-xl border bg-card">
              <header className="flex flex-wrap items-center gap-x-3 gap-y-1 border-b py-2 pr-2 pl-4">
                <PuntoDeArea color={area?.color} />
                <h3 className="min-w-0 flex-1 font-medium wrap-break-word">{name}</h3>
                <Button variant="outline" onClick={() => onAbrir({ tipo: 'tarea', tarea: null, plantilla })}>
                  <Plus aria-hidden />
                  Agregar Tarea
                </Button>
              </header>
              {suyas.length === 0 ? (
                <p className="px-4 py-5 text-sm text-muted-foreground">
                  Sin tareas. Agrega una para definir el checklist.
                </p>
              ) : (
                <ol className="divide-y">
                  {suyas.map((tarea, lugar) => (
                    <FilaConfigurada
                      key={tarea.id}
                      marca={`${lugar + 1}.`}
                      nombre={tarea.title}
                      descripcion={tarea.description}
                      datos={
                        (tarea.is_critical || tarea.evidence_type !== 'none') && (
                          <>
                            {tarea.is_critical && <Insignia tono="peligro">Crítica</Insignia>}
                            {pideFotos(tarea.evidence_type) && (
                              <Camera aria-label="Foto" className="size-4" />
                            )}
                            {pideTexto(tarea.evidence_type) && (
                              <FileText aria-label="Texto" className="size-4" />
                            )}
                          </>
                        )
                      }
                      onEditar={() => onAbrir({ tipo: 'tarea', tarea, plantilla })}
                      onEliminar={() => eliminar('checklist_tasks', tarea.id, 'Tarea')}
                    />
                  ))}
                </ol>
              )}
            </section>
          )
        })}
      </PanelPestana>
    </Pestanas>
  )
}

/**
 * Feminine wording, which fits both the areas and the templates it is used for.
 */
function Vigencia({ activa }: { readonly activa: boolean }) {
  return <Insignia tono={activa ? 'exito' : 'neutro'}>{activa ? 'Activa' : 'Inactiva'}</Insignia>
}

interface SeccionProps {
  readonly titulo: string
  /**
   * Stays visible when the list is empty, so the first row can be created from there.
   */
  readonly boton: ReactNode
  /** What stands in place of the rows when there are none. */
  readonly vacio: string | false
  /**
   * Placed directly inside a `ul`, so these have to be list rows. They are ignored while `vacio`
   * holds a text.
   */
  readonly children: ReactNode
}

/**
 * Chooses between text and list by whether `vacio` is truthy. Callers write `length === 0 &&
 * 'text'`, which gives false as soon as there is one row.
 */
function Seccion({ titulo, boton, vacio, children }: SeccionProps) {
  return (
    <div className="grid max-w-4xl grid-cols-[minmax(0,1fr)] gap-4">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <h2 className="font-semibold">{titulo}</h2>
        {boton}
      </div>
      {vacio ? <Nada>{vacio}</Nada> : <ul className="divide-y rounded-xl border bg-card">{children}</ul>}
    </div>
  )
}

/**
 * Also used on its own by the tasks tab, which has no Seccion around its templates.
 */
function Nada({ children }: { readonly children: ReactNode }) {
  return (
    <p className="rounded-xl border border-dashed px-4 py-10 text-center text-sm text-muted-foreground">
      {children}
    </p>
  )
}

interface NuevoProps {
  /**
   * Left out, the button is enabled; only the one for templates sets it.
   */
  readonly disabled?: boolean
  readonly onClick: () => void
  readonly children: string
}

/**
 * Separates the label from the other props, so that the plus icon can go before it while disabled
 * and onClick pass straight to the Button.
 */
function Nuevo({ children, ...boton }: NuevoProps) {
  return (
    <Button {...boton}>
      <Plus aria-hidden />
      {children}
    </Button>
  )
}
