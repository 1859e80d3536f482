import { Hono } from 'hono'
import { type Archivos, quienPide } from './contexto.ts'
import { type Cuerpo, leerCuerpo, textoDe, textosDe } from './cuerpo.ts'
import { cuboAusente, peticionInvalida } from './errores.ts'

const columnas = 'id, name, public, file_size_limit, allowed_mime_types, created_at, updated_at'

/** Buckets are the project's own: with no policy on their table, only the service key gets through. */
export function rutasDeCubos(archivos: Archivos): Hono {
  const { almacen, imagenes } = archivos
  const rutas = new Hono()

  rutas.get('/', async (c) => {
    const persona = await quienPide(archivos, c)
    return c.json(
      await persona.actuar((tx) => tx.consultar(`select ${columnas} from storage.buckets order by id`)),
    )
  })

  rutas.get('/:id', async (c) => {
    const persona = await quienPide(archivos, c)
    const [cubo] = await persona.actuar((tx) =>
      tx.consultar(`select ${columnas} from storage.buckets where id = $1`, [c.req.param('id')]),
    )
    if (!cubo) throw cuboAusente()
    return c.json(cubo)
  })

  rutas.post('/', async (c) => {
    const cuerpo = await leerCuerpo(c.req.raw)
    const id = textoDe(cuerpo, 'id')
    if (!/^[\w.-]{1,100}$/.test(id)) throw peticionInvalida('invalid bucket name')
    const persona = await quienPide(archivos, c)
    await persona.actuar((tx) =>
      tx.consultar(
        `insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
         values ($1, $1, $2, $3, $4)`,
        [id, ...reglasDe(cuerpo)],
      ),
    )
    return c.json({ name: id })
  })

  rutas.put('/:id', async (c) => {
    const reglas = reglasDe(await leerCuerpo(c.req.raw))
    const persona = await quienPide(archivos, c)
    const cambiados = await persona.actuar((tx) =>
      tx.consultar(
        `update storage.buckets
         set public = $2, file_size_limit = $3, allowed_mime_types = $4, updated_at = now()
         where id = $1 returning id`,
        [c.req.param('id'), ...reglas],
      ),
    )
    if (cambiados.length === 0) throw cuboAusente()
    return c.json({ message: 'Successfully updated' })
  })

  rutas.post('/:id/empty', async (c) => {
    const persona = await quienPide(archivos, c)
    const borrados = await persona.actuar((tx) =>
      tx.consultar<{ version: string }>(
        'delete from storage.objects where bucket_id = $1 returning version',
        [c.req.param('id')],
      ),
    )
    const versiones = borrados.map((objeto) => objeto.version)
    almacen.retirar(versiones)
    await imagenes.olvidar(versiones)
    return c.json({ message: 'Successfully emptied' })
  })

  rutas.delete('/:id', async (c) => {
    const persona = await quienPide(archivos, c)
    const borrados = await persona.actuar((tx) =>
      tx.consultar('delete from storage.buckets where id = $1 returning id', [c.req.param('id')]),
    )
    if (borrados.length === 0) throw cuboAusente()
    return c.json({ message: 'Successfully deleted' })
  })

  return rutas
}

function reglasDe(cuerpo: Cuerpo): [boolean, number | null, string[] | null] {
  const tipos = cuerpo.allowed_mime_types ?? null
  return [
    cuerpo.public === true,
    bytesDe(cuerpo.file_size_limit ?? null),
    tipos === null ? null : textosDe(cuerpo, 'allowed_mime_types'),
  ]
}

const unidades = { B: 1, KB: 1024, MB: 1024 ** 2, GB: 1024 ** 3 }

/** A number of bytes, or a text such as "20MB". */
function bytesDe(limite: unknown): number | null {
  if (limite === null) return null
  const [, cifra, unidad = 'B'] = /^(\d+)\s*(B|KB|MB|GB)?$/i.exec(String(limite)) ?? []
  if (!cifra) throw peticionInvalida('invalid file_size_limit')
  return Number(cifra) * unidades[unidad.toUpperCase() as keyof typeof unidades]
}
