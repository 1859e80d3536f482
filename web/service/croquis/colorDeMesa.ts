import type { EstadoMesa } from '@/service/mesas/estadoDeMesa.ts'

/** A table on the plan, in the colours of `estadosDeMesa`: a free one keeps quiet, one that is ready is found first. */
export const colorDeMesa: Readonly<Record<EstadoMesa, string>> = {
  libre: 'border-2 border-muted-foreground/40 bg-card text-foreground',
  ocupada: 'bg-info text-info-foreground',
  lista: 'bg-success text-success-foreground',
}
