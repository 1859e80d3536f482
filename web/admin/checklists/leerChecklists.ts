import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { leerContactos } from '@/core/sesion/leerContactos.ts'
import { personalSucursal } from '@/core/sucursal/personalSucursal.ts'

export type Checklists = Awaited<ReturnType<typeof leerChecklists>>
export type Area = Fila<'checklist_areas'>
export type Plantilla = Checklists['plantillas'][number]
export type Tarea = Fila<'checklist_tasks'>
export type Asignacion = Checklists['asignaciones'][number]
export type Ticket = Checklists['tickets'][number]

interface Persona {
  readonly id: string
  readonly nombre: string
}

export const DIAS_A_LA_VISTA = 60
const ANTERIORES_POR_VEZ = 50
/** `problemas`: what its person has reported to be wrong. */
const COLUMNAS_ASIGNACION = `*, problemas:checklist_task_completions(id),
  template:checklist_templates(name, estimated_duration_minutes, area:checklist_areas(name, color))`

/** Since when done checklists are read with everything else. */
const desdeCuando = () => new Date(ahoraServidor() - DIAS_A_LA_VISTA * 86_400_000).toISOString()

/**
 * All that the managers of a branch see of its checklists and repairs: of the checklists, those that are still open and
 * those done within the last 60 days. It is read anew at each change, and there are some more every day.
 */
export async function leerChecklists(sucursal: string) {
  const desde = desdeCuando()
  const [areas, plantillas, tareas, asignaciones, tickets, perfiles, contactos, personal, sinPantalla] =
    await Promise.all([
      traerTodo(() => clienteBackend.from('checklist_areas').select().order('name').order('id')),
      traerTodo(() =>
        clienteBackend
          .from('checklist_templates')
          .select('*, area:checklist_areas(name, color)')
          .order('name')
          .order('id'),
      ),
      traerTodo(() => clienteBackend.from('checklist_tasks').select().order('order_index').order('id')),
      traerTodo(() =>
        clienteBackend
          .from('checklist_assignments')
          .select(COLUMNAS_ASIGNACION)
          .eq('branch_id', sucursal)
          .eq('problemas.is_compliant', false)
          .or(`status.not.in.(completed,cancelled),completed_at.gte.${desde}`)
          .order('due_date')
          .order('id'),
      ),
      traerTodo(() =>
        clienteBackend
          .from('repair_tickets')
          .select('*, area:checklist_areas(name, color)')
          .eq('branch_id', sucursal)
          .order('created_at', { ascending: false })
          .order('id'),
      ),
      traerTodo(() =>
        clienteBackend.from('profiles').select('user_id, full_name').order('full_name').order('id'),
      ),
      leerContactos(),
      personalSucursal(sucursal),
      traerTodo(() =>
        clienteBackend
          .from('user_roles')
          .select('user_id')
          .in('role', ['call_center', 'inversionista'])
          .order('user_id'),
      ),
    ])
  const personas = perfiles.map(
    ({ user_id, full_name }): Persona => ({
      id: user_id,
      nombre: full_name || contactos.get(user_id)?.email || '',
    }),
  )
  const deAqui = personal ? personas.filter(({ id }) => personal.has(id)) : personas
  const ajenos = new Set(sinPantalla.map(({ user_id }) => user_id))
  return {
    areas,
    plantillas,
    tareas,
    asignaciones,
    tickets,
    /** Names by account; of somebody who has left there is none. */
    nombres: new Map(personas.map(({ id, nombre }) => [id, nombre])),
    personal: deAqui,
    /** Those who have a screen for their checklists. */
    asignables: deAqui.filter(({ id }) => !ajenos.has(id)),
  }
}

/** What was done earlier than that, the latest first. */
export async function leerCompletadosAnteriores(sucursal: string, saltando: number): Promise<Asignacion[]> {
  const { data } = await clienteBackend
    .from('checklist_assignments')
    .select(COLUMNAS_ASIGNACION)
    .eq('branch_id', sucursal)
    .eq('problemas.is_compliant', false)
    .eq('status', 'completed')
    .lt('completed_at', desdeCuando())
    .order('completed_at', { ascending: false })
    .order('id')
    .range(saltando, saltando + ANTERIORES_POR_VEZ - 1)
    .throwOnError()
  return data
}
