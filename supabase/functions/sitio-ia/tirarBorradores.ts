import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'

const UN_MES_MS = 30 * 86_400_000
const CUBO = 'sitio-ia'

/**
 * Throws the restaurant's earlier drafts away, with photos and menus of up to 20 MB: once another one has its site, no
 * screen leads to them. One that was touched within the month may still be open somewhere. Of the one published last only the
 * files go: by its texts the next site tells what the owner has written himself. Photos stay that a version of the editor
 * shows: nobody has published them, so there is no copy.
 */
export async function tirarBorradores(empresa: string, vigente: string): Promise<void> {
  const servicio = comoServicio()
  const viejos = await respuestaDe<readonly { readonly id: string; readonly estado: string }[]>(
    servicio
      .from('sitio_ia_borradores')
      .select('id, estado')
      .eq('company_id', empresa)
      .neq('id', vigente)
      .lt('updated_at', new Date(Date.now() - UN_MES_MS).toISOString())
      .order('updated_at', { ascending: false }),
  )
  const versiones = JSON.stringify(
    await respuestaDe(servicio.from('sitio_versiones').select('sitio').eq('company_id', empresa)),
  )
  const ultimoPublicado = viejos.find(({ estado }) => estado === 'publicado')
  for (const { id } of viejos) {
    const carpeta = `${empresa}/${id}`
    const archivos = servicio.storage.from(CUBO)
    const { data, error } = await archivos.list(carpeta, { limit: 1000 })
    if (error) throw error
    const rutas = data.map(({ name }) => `${carpeta}/${name}`).filter((ruta) => !versiones.includes(ruta))
    const borrado = rutas.length > 0 ? await archivos.remove(rutas) : null
    if (borrado?.error) throw borrado.error
    if (rutas.length === data.length && id !== ultimoPublicado?.id)
      await respuestaDe(servicio.from('sitio_ia_borradores').delete().eq('id', id))
  }
}
