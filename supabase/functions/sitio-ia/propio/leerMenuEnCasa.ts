import type { CategoriaIA } from '../../_comun/BorradorIA.ts'
import type { ArchivoLeido } from '../Encargo.ts'
import type { Renglon } from './columnas.ts'
import { menuDeRenglones } from './menuDeRenglones.ts'
import { renglonesDeFoto } from './renglonesDeFoto.ts'
import { renglonesDePdf } from './renglonesDePdf.ts'

/** A menu of some kilobytes may unfold to gigabytes: where it can be, it is read apart from all others. */
function leerPdf(datos: Uint8Array, ruta: string): Promise<readonly Renglon[]> {
  const { hacerAparte } = globalThis
  if (!hacerAparte) return renglonesDePdf(datos)
  const modulo = new URL('renglonesDePdf.ts', import.meta.url).href
  const [casa = ''] = ruta.split('/')
  return hacerAparte({ modulo, datos, casa }) as Promise<readonly Renglon[]>
}

/** The dishes on these pages, as far as their letters can be read without understanding them. */
export async function leerMenuEnCasa(archivos: readonly ArchivoLeido[]): Promise<readonly CategoriaIA[]> {
  const categorias: CategoriaIA[] = []
  for (const { mime, datos, ruta } of archivos) {
    if (mime !== 'application/pdf') categorias.push(...menuDeRenglones(await renglonesDeFoto(datos)))
    else {
      const renglones = await leerPdf(datos, ruta).catch((causa) => {
        console.warn('[sitio-ia]', ruta, causa)
        return []
      })
      categorias.push(...menuDeRenglones(renglones))
    }
  }
  return categorias
}
