import { admin, administracion, cuentas, type Derechos, personal as todos } from './Derechos.ts'

const delAdmin = { agregar: admin, cambiar: admin, borrar: admin }
/** The checklist of the sample row, given to whoever tries. */
const suLista = (
  status: string,
) => `update checklist_assignments set assigned_to = '$yo', status = '${status}'
  where id = (select assignment_id from checklist_task_completions where id = '$checklist_task_completions')`
const propia = { user_id: '$yo' }
const FOTO = '$companies/checklists/$checklist_task_completions/1.jpg'

export const personal: Derechos = {
  tablas: {
    checklist_areas: delAdmin,
    checklist_assignments: {
      agregar: admin,
      // Everybody works through his own, and the admin alone approves.
      'cambiar status': {
        pueden: todos,
        con: { assigned_to: '$yo', status: 'pending', supervisor_approved_at: null },
        nuevo: 'in_progress',
      },
      'cambiar supervisor_approved_at': {
        pueden: admin,
        con: { assigned_to: '$yo', status: 'pending_approval' },
        nuevo: '2027-01-01',
      },
    },
    checklist_evidence_photos: {
      // With a picture that he has taken for this task.
      agregar: {
        pueden: todos,
        con: { photo_url: FOTO },
        antes: `update checklist_task_completions set completed_by = '$yo'; ${suLista('in_progress')};
          insert into storage.objects (bucket_id, name, owner_id) values ('checklist-evidence', '${FOTO}', '$yo')`,
      },
    },
    checklist_task_completions: {
      agregar: { pueden: todos, con: { completed_by: '$yo' }, antes: suLista('in_progress') },
      cambiar: { pueden: todos, con: { completed_by: '$yo' }, antes: suLista('in_progress') },
      borrar: { pueden: todos, con: { completed_by: '$yo' }, antes: suLista('rejected') },
    },
    checklist_tasks: delAdmin,
    checklist_templates: delAdmin,
    kb_articles: delAdmin,
    kb_categories: delAdmin,
    profiles: {
      cambiar: { pueden: cuentas, con: propia, antes: `delete from profiles where user_id = '$yo'` },
    },
    repair_ticket_updates: { agregar: { pueden: administracion, con: propia } },
    repair_tickets: {
      agregar: { pueden: administracion, con: { created_by: '$yo', status: 'open' } },
      cambiar: administracion,
      'cambiar status': { pueden: admin, con: { status: 'resolved' }, nuevo: 'closed' },
    },
    user_branches: { agregar: admin },
    user_view_preferences: {
      agregar: { pueden: cuentas, con: propia },
      cambiar: { pueden: cuentas, con: propia },
    },
  },
  funciones: {
    corregir_turno: {
      pueden: admin,
      con: {
        p_turno: '$time_clock_entries',
        p_clock_in: '2020-01-01T08:00:00Z',
        p_clock_out: '2020-01-01T16:00:00Z',
      },
    },
    // For whoever has come in by a mail, as nobody here has.
    cuenta_probada: [],
    equipo_acceso: admin,
    equipo_borrar: admin,
    equipo_permitir_alta: admin,
    equipo_permitir_cambio: admin,
    equipo_quitar_sucursales: admin,
    equipo_salir: [],
    generate_recurring_checklist_assignments: admin,
    time_clock_punch: {
      pueden: todos.filter((uno) => uno !== 'call_center' && uno !== 'inversionista'),
      // The sample tablet is the admin's account.
      antes: `delete from time_clock_entries where user_id = '$yo'; delete from pantallas_cocina`,
    },
  },
}
