import { esSitio, leerSitio, type Sitio } from '@/builder/documento/Sitio.ts'
import { EdicionSitio, type SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { apartarSitio } from '@/builder/guardado/apartarSitio.ts'
import { type Copia, olvidarCopia } from '@/builder/guardado/cuidarAlSalir.ts'
import { cargarEstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'

interface EdicionAbierta {
  readonly edicion: EdicionSitio
  readonly contenido: ContenidoEmpresa
  /** The copy with which it began. */
  readonly tomada: Copia | null
  /** How many others became versions. */
  readonly apartadas: number
}

/**
 * Opens a restaurant's site to edit it. `copias` is what earlier pages could not save any more. The newest is the first
 * edit, which can be taken back; where somebody else was there since, the person is asked as in any conflict. The others,
 * from other tabs, become versions.
 */
export async function abrirEdicion(
  empresa: string,
  plantilla: Sitio,
  copias: readonly Copia<SinGuardar>[],
): Promise<EdicionAbierta> {
  const guardado = await cargarEstadoSitio(empresa)
  const { contenido } = guardado
  const actual = JSON.stringify(guardado.borrador ?? guardado.publicado)
  const llego = ({ sinGuardar: { sitio } }: Copia<SinGuardar>) =>
    !esSitio(sitio) || JSON.stringify(sitio) === actual
  copias.filter(llego).forEach(olvidarCopia)
  const [tomada = null, ...otras] = copias.filter((copia) => !llego(copia))
  const apartadas = await apartarCopias(otras)
  if (!tomada)
    return { edicion: new EdicionSitio(empresa, guardado, plantilla), contenido, tomada, apartadas }

  const { sitio, visto, enviados } = tomada.sinGuardar
  const edicion = new EdicionSitio(empresa, { ...guardado, borradorAt: visto }, plantilla, enviados)
  edicion.cambiar(() => leerSitio(sitio))
  return { edicion, contenido, tomada, apartadas }
}

async function apartarCopias(copias: readonly Copia<SinGuardar>[]): Promise<number> {
  let apartadas = 0
  for (const copia of copias) {
    try {
      await apartarSitio(copia.sinGuardar.sitio)
      olvidarCopia(copia)
      apartadas++
    } catch {
      // It stays on the device for the next time.
    }
  }
  return apartadas
}
