import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import type { SucursalDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { useSucursalesDelSitio } from '@/site/sucursales/useSucursalesDelSitio.ts'

interface HorarioDePedidos {
  /** The branches that have it; empty where it holds for all. */
  readonly sucursales: readonly string[]
  /** "13:00 – 22:00 hrs". */
  readonly horas: string
  readonly dias: string
}

/** When the site takes orders; null until that is known. */
export function useHorariosDePedidos(): readonly HorarioDePedidos[] | null {
  const sucursales = useSucursalesDelSitio()
  return sucursales && horariosDePedidos(sucursales)
}

/** Branches that take none have hours all the same, which nobody has chosen: they are left out. */
export function horariosDePedidos(sucursales: readonly SucursalDelSitio[]): readonly HorarioDePedidos[] {
  if (!seOfrece('recoger') && !seOfrece('domicilio')) return []
  const horarios = new Map<string, HorarioDePedidos>()
  for (const { name, ajustes } of sucursales) {
    if (!ajustes?.web_enabled) continue
    const { web_open_time, web_close_time, web_schedule_days } = ajustes
    const horas = `${web_open_time.slice(0, 5)} – ${web_close_time.slice(0, 5)} hrs`
    const dias = SEMANA.filter(({ clave }) => web_schedule_days.includes(clave)).map(({ nombre }) => nombre)
    const clave = `${horas} ${dias}`
    const conocidas = horarios.get(clave)?.sucursales ?? []
    horarios.set(clave, { horas, dias: dias.join(', '), sucursales: [...conocidas, name] })
  }
  const todos = [...horarios.values()]
  return todos.length > 1 ? todos : todos.map((unico) => ({ ...unico, sucursales: [] }))
}
