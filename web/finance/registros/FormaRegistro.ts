import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'

/** What is typed about money that a branch has spent or received. */
export interface FormaRegistro {
  readonly nombre: string
  readonly monto: string
  readonly fecha: string
  readonly categoria: string | undefined
  readonly foto: File | null
  readonly notas: string
}

export const registroVacio = (): FormaRegistro => ({
  nombre: '',
  monto: '',
  fecha: fechaHoyEnZona(),
  categoria: undefined,
  foto: null,
  notas: '',
})
