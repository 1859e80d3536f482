/*
 * Holds the entries of the console's navigation, in the order the bar shows them, and decides
 * which one is current for a path.
 */
import { Building2, ChartNoAxesColumn, type LucideIcon, ScrollText, ShieldCheck } from 'lucide-react'

interface EntradaNav {
  readonly etiqueta: string
  readonly ruta: string
  readonly icono: LucideIcon
}

/**
 * Each ruta is both the link's target and its key in the rendered list, so no two entries may
 * share one.
 */
export const NAV_PLATAFORMA: readonly EntradaNav[] = [
  { etiqueta: 'Resumen', ruta: '/plataforma', icono: ChartNoAxesColumn },
  { etiqueta: 'Empresas', ruta: '/plataforma/empresas', icono: Building2 },
  { etiqueta: 'Administradores', ruta: '/plataforma/admins', icono: ShieldCheck },
  { etiqueta: 'Bitácora', ruta: '/plataforma/bitacora', icono: ScrollText },
]

/** A restaurant's page counts as part of the list; the summary's address begins all others. */
export const esActual = (entrada: string, ruta: string): boolean =>
  entrada === '/plataforma' ? ruta.replace(/\/$/, '') === entrada : ruta.startsWith(entrada)
