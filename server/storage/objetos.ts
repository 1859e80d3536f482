/*
 * Answers the HTTP requests for stored files: listing, moving, copying, signing links, uploading,
 * reading and deleting. A file is a row in `storage.objects` plus bytes in `almacen`, tied
 * together by the row's version. Most rows are read and written through `persona.actuar`, with the
 * rights of whoever asks, while bucket limits come straight from `base`. Copying makes the bytes
 * first and deleting drops the row first, so that no row points at bytes that are gone. Routes
 * with a fixed first word are registered before the general `/:cubo/:nombre{.+}`, as Hono tries
 * them in that order.
 */
import { randomUUID } from 'node:crypto'
import { type Context, Hono } from 'hono'
import { type Archivos, quienPide } from './contexto.ts'
import { enteroEntre, leerCuerpo, textoDe, textosDe } from './cuerpo.ts'
import { demasiadoGrande, ErrorDeArchivo, objetoAusente } from './errores.ts'
import { type Acceso, entregarObjeto, leerObjeto, lugarDe } from './lectura.ts'
import { listar } from './listado.ts'
import { leerMedidas } from './medidas.ts'
import { comprobarNombre } from './nombres.ts'
import {
  buscarObjeto,
  columnasDeObjeto,
  comprobarTipo,
  escribirObjeto,
  type Lugar,
  leerCubo,
  limiteDe,
  type Objeto,
  porNombre,
} from './registro.ts'
import { ensayar, subir } from './subida.ts'

const unDia = 86_400
const segundosMaximos = 10 * 365 * unDia
const accesos: readonly Acceso[] = ['public', 'sign', 'authenticated']

export function rutasDeObjetos(archivos: Archivos): Hono {
  const { base, almacen, enlaces, imagenes } = archivos
  const rutas = new Hono()

  rutas.post('/list/:cubo', async (c) => {
    const pedido = await leerCuerpo(c.req.raw)
    const persona = await quienPide(archivos, c)
    return c.json(await persona.actuar((tx) => listar(tx, c.req.param('cubo'), pedido)))
  })

  rutas.post('/move', async (c) => {
    const { origen, destino } = await leerTraslado(c)
    const persona = await quienPide(archivos, c)
    const cubo = await leerCubo(base, destino.cubo)
    await persona.actuar(async (tx) => {
      const [movido] = await tx.consultar<Objeto>(
        `update storage.objects set bucket_id = $3, name = $4, updated_at = now()
         where bucket_id = $1 and ${porNombre} = $2 returning ${columnasDeObjeto}`,
        [origen.cubo, origen.nombre, destino.cubo, destino.nombre],
      )
      if (!movido) throw objetoAusente()
      // Type and size are known only from the returned row, so the checks follow the update. They
      // must stay inside the callback, where a throw gives up the transaction and with it the
      // move.
      comprobarTipo(cubo, movido.metadata.mimetype)
      if (movido.metadata.size > limiteDe(cubo)) throw demasiadoGrande()
    })
    return c.json({ message: 'Successfully moved' })
  })

  rutas.post('/copy', async (c) => {
    const { origen, destino } = await leerTraslado(c)
    const persona = await quienPide(archivos, c)
    const cubo = await leerCubo(base, destino.cubo)
    const objeto = await persona.actuar((tx) => buscarObjeto(tx, origen))
    if (!objeto) throw objetoAusente()
    comprobarTipo(cubo, objeto.metadata.mimetype)
    if (objeto.metadata.size > limiteDe(cubo)) throw demasiadoGrande()
    // The bytes are copied before the row exists, under a version of their own, so that deleting
    // the source later leaves the copy whole.
    const version = await almacen.copiar(objeto.version)
    const copia = { ...destino, id: randomUUID(), dueno: persona.dueno, version, metadatos: objeto.metadata }
    try {
      await persona.actuar((tx) => escribirObjeto(tx, copia, false))
    } catch (causa) {
      // A refused or duplicate row would leave the new bytes without a row, so they are dropped
      // before the error goes on.
      await almacen.descartar(version)
      throw causa
    }
    return c.json({ Id: copia.id, Key: claveDe(destino) })
  })

  rutas.post('/upload/sign/:cubo/:nombre{.+}', async (c) => {
    const destino = lugarDe(c)
    comprobarNombre(destino.nombre)
    const persona = await quienPide(archivos, c)
    await leerCubo(base, destino.cubo)
    const reemplazar = c.req.header('x-upsert') === 'true'
    const objeto = { ...destino, id: randomUUID(), dueno: persona.dueno, version: '', metadatos: {} }
    // Tries the very write that the upload will need, with the person's rights, since the upload
    // itself runs without them. The row must not stay, or a link that may not replace would
    // collide with it.
    await ensayar(persona, (tx) => escribirObjeto(tx, objeto, reemplazar))
    const url = await enlaces.firmar(`/object/upload/sign/${claveDe(destino)}`, 2 * 3600, {
      dueno: persona.dueno,
      sesion: persona.sesion,
      reemplazar,
    })
    // Relies on the token being the last thing in the link: from `?token=abc` it takes `abc`.
    return c.json({ url, token: url.slice(url.lastIndexOf('=') + 1) })
  })

  rutas.put('/upload/sign/:cubo/:nombre{.+}', async (c) => {
    const destino = lugarDe(c)
    const permiso = await enlaces.abrir(`/object/upload/sign/${claveDe(destino)}`, c.req.query('token'))
    const dueno = typeof permiso.dueno === 'string' ? permiso.dueno : null
    // Written with the server's own rights: the person's were checked when the link was made, and end with his session.
    const vigentes = await base.consultar('select from auth.sessions where id = $1', [permiso.sesion ?? null])
    // A link made without a session carries none and is not held to this check; for it the query
    // compares with null and finds nothing.
    if (permiso.sesion && vigentes.length === 0) {
      throw new ErrorDeArchivo(400, 'InvalidJWT', 'The session that asked for this link has ended')
    }
    const autor = { dueno, actuar: base.transaccion.bind(base) }
    await subir(base, almacen, c.req.raw, destino, autor, permiso.reemplazar === true)
    return c.json({ Key: claveDe(destino) })
  })

  rutas.post('/sign/:cubo', async (c) => {
    const cuerpo = await leerCuerpo(c.req.raw)
    const segundos = enteroEntre(cuerpo.expiresIn, 'expiresIn', 1, segundosMaximos)
    const nombres = textosDe(cuerpo, 'paths')
    const cubo = c.req.param('cubo')
    const persona = await quienPide(archivos, c)
    const hallados = await persona.actuar((tx) =>
      tx.consultar<{ name: string }>(
        `select name from storage.objects where bucket_id = $1 and ${porNombre} = any($2)`,
        [cubo, nombres],
      ),
    )
    // Names that were not found get an error in their place instead of failing the request, so the
    // answer keeps the order and the repeats of `paths`: asking for a, x, a with only a visible
    // gives link, error, link.
    const visibles = new Set(hallados.map((objeto) => objeto.name))
    const firmar = async (path: string) =>
      visibles.has(path)
        ? { error: null, path, signedURL: await enlaces.firmar(`/object/sign/${cubo}/${path}`, segundos) }
        : { error: 'Either the object does not exist or you do not have access to it', path, signedURL: null }
    return c.json(await Promise.all(nombres.map(firmar)))
  })

  rutas.post('/sign/:cubo/:nombre{.+}', async (c) => {
    const cuerpo = await leerCuerpo(c.req.raw)
    const segundos = enteroEntre(cuerpo.expiresIn, 'expiresIn', 1, segundosMaximos)
    const lugar = lugarDe(c)
    const persona = await quienPide(archivos, c)
    if (!(await persona.actuar((tx) => buscarObjeto(tx, lugar)))) throw objetoAusente()
    if (!cuerpo.transform) {
      return c.json({ signedURL: await enlaces.firmar(`/object/sign/${claveDe(lugar)}`, segundos) })
    }
    // Called only so that bad measures are refused now and not when the link is opened; the result
    // is dropped. The measures go into the link as asked for, so whoever opens it cannot choose
    // others.
    leerMedidas(Object(cuerpo.transform))
    const ruta = `/render/image/sign/${claveDe(lugar)}`
    return c.json({ signedURL: await enlaces.firmar(ruta, segundos, { medidas: cuerpo.transform }) })
  })

  rutas.get('/info/:cubo/:nombre{.+}', async (c) => {
    const { metadata, ...objeto } = await leerObjeto(archivos, c, lugarDe(c))
    return c.json({
      ...objeto,
      size: metadata.size,
      content_type: metadata.mimetype,
      cache_control: metadata.cacheControl,
      etag: metadata.eTag,
      last_modified: metadata.lastModified,
    })
  })

  for (const acceso of accesos) {
    rutas.get(`/${acceso}/:cubo/:nombre{.+}`, (c) => entregarObjeto(archivos, c, acceso))
  }
  // Must come after the loop: `/public/fotos/a` would match here as well, with `public` taken for
  // the bucket.
  rutas.get('/:cubo/:nombre{.+}', (c) => entregarObjeto(archivos, c, 'authenticated'))

  rutas.on(['POST', 'PUT'], '/:cubo/:nombre{.+}', async (c) => {
    const destino = lugarDe(c)
    const reemplazar = c.req.method === 'PUT' || c.req.header('x-upsert') === 'true'
    const autor = await quienPide(archivos, c)
    const { id } = await subir(base, almacen, c.req.raw, destino, autor, reemplazar)
    return c.json({ Id: id, Key: claveDe(destino) })
  })

  // Despite the field's name, `prefixes` holds whole names: `a/b` does not delete `a/b/c`. Names
  // that match no row are passed over, and the answer holds only what was deleted.
  rutas.delete('/:cubo', async (c) => {
    const nombres = textosDe(await leerCuerpo(c.req.raw), 'prefixes')
    const persona = await quienPide(archivos, c)
    const borrados = await persona.actuar((tx) =>
      tx.consultar<Objeto>(
        `delete from storage.objects where bucket_id = $1 and ${porNombre} = any($2) returning ${columnasDeObjeto}`,
        [c.req.param('cubo'), nombres],
      ),
    )
    const versiones = borrados.map((objeto) => objeto.version)
    // Only after the rows are gone may the bytes and the renditions made from them go, both found
    // by version.
    almacen.retirar(versiones)
    await imagenes.olvidar(versiones)
    return c.json(borrados)
  })

  return rutas
}

const claveDe = ({ cubo, nombre }: Lugar): string => `${cubo}/${nombre}`

async function leerTraslado(c: Context): Promise<{ origen: Lugar; destino: Lugar }> {
  const cuerpo = await leerCuerpo(c.req.raw)
  const cubo = textoDe(cuerpo, 'bucketId')
  const origen = { cubo, nombre: textoDe(cuerpo, 'sourceKey') }
  const destino = {
    cubo: cuerpo.destinationBucket === undefined ? cubo : textoDe(cuerpo, 'destinationBucket'),
    nombre: textoDe(cuerpo, 'destinationKey'),
  }
  // Only the new name is checked: the old one just has to match a row.
  comprobarNombre(destino.nombre)
  if (claveDe(origen) === claveDe(destino)) {
    throw new ErrorDeArchivo(409, 'Duplicate', 'The resource already exists')
  }
  return { origen, destino }
}
