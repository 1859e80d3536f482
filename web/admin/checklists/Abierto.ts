import type { Area, Asignacion, Plantilla, Tarea, Ticket } from '@/admin/checklists/leerChecklists.ts'

/** The dialog that lies over the screen. Where it is about a record that may be new, null stands for a new one. */
export type Abierto =
  | { readonly tipo: 'area'; readonly area: Area | null }
  | { readonly tipo: 'plantilla'; readonly plantilla: Plantilla | null }
  | { readonly tipo: 'tarea'; readonly tarea: Tarea | null; readonly plantilla: string }
  | { readonly tipo: 'asignar' }
  | { readonly tipo: 'rechazar' | 'evidencia'; readonly asignacion: Asignacion }
  | { readonly tipo: 'reportar' }
  | { readonly tipo: 'ticket'; readonly ticket: Ticket }
