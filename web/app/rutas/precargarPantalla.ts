import { matchPath } from 'react-router'
import { RUTAS_DEL_PERSONAL } from '@/app/rutas/rutasDelPersonal.ts'
import { RUTAS_DEL_SITIO } from '@/app/rutas/rutasDelSitio.ts'

/** Has the code of a path's screen on its way while the session and the restaurant are still being looked up. */
export function precargarPantalla(ruta: string): void {
  const rutas = [...RUTAS_DEL_PERSONAL, ...RUTAS_DEL_SITIO]
  rutas.find(({ path }) => matchPath(path, ruta))?.Pantalla.precargar()
}
