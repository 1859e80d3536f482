import type { CategoriaIA } from '../../_comun/BorradorIA.ts'
import type { ArchivoLeido } from '../Encargo.ts'
import { menuDeRenglones } from './menuDeRenglones.ts'
import { renglonesDeFoto } from './renglonesDeFoto.ts'
import { renglonesDePdf } from './renglonesDePdf.ts'

/** The dishes on these pages, as far as their letters can be read without understanding them. */
export async function leerMenuEnCasa(archivos: readonly ArchivoLeido[]): Promise<readonly CategoriaIA[]> {
  const categorias: CategoriaIA[] = []
  for (const { mime, datos, ruta } of archivos) {
    if (mime !== 'application/pdf') categorias.push(...menuDeRenglones(await renglonesDeFoto(datos)))
    else {
      const renglones = await renglonesDePdf(datos).catch((causa) => {
        console.warn('[sitio-ia]', ruta, causa)
        return []
      })
      categorias.push(...menuDeRenglones(renglones))
    }
  }
  return categorias
}
