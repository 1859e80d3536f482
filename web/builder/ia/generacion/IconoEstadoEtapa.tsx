/*
 * Turns the state of a stage into an icon: a table keyed by state gives shape, colour and name,
 * and the name goes to `aria-label` because no text stands beside it here.
 */
import { CircleAlert, CircleCheck, CircleDashed, LoaderCircle } from 'lucide-react'
import type { ResumenEtapas } from '@/builder/ia/generacion/resumenEtapas.ts'

const ICONOS = {
  listo: { icono: CircleCheck, nombre: 'Listo', clase: 'text-success' },
  generando: { icono: LoaderCircle, nombre: 'En curso', clase: 'animate-spin text-enfasis' },
  error: { icono: CircleAlert, nombre: 'Falló', clase: 'text-destructive' },
  omitida: { icono: CircleDashed, nombre: 'Se omite', clase: 'text-muted-foreground' },
  pendiente: { icono: CircleDashed, nombre: 'En espera', clase: 'text-muted-foreground' },
}

/**
 * Typed by the menu's state, which adds `omitida` to those of a single stage.
 */
export function IconoEstadoEtapa({ estado }: { readonly estado: ResumenEtapas['menu']['estado'] }) {
  const { icono: Icono, nombre, clase } = ICONOS[estado]
  return <Icono role="img" aria-label={nombre} className={`size-5 shrink-0 ${clase}`} />
}
