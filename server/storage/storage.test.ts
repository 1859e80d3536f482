/*
 * Tests the file service from outside, against one server that is opened once and shared. Most
 * requests go through the client with a token for `ana` or `beto`, or with none for a visitor;
 * plain `fetch` serves where headers, raw bodies or odd names matter. Rows and bytes stay from one
 * test to the next, so a new test needs fresh names, and those that compare `bytesGuardados`
 * before and after need no upload running beside them. The last three drive `CacheDeDisco` and
 * `Almacen` directly, in folders of the server's data.
 */
import { once } from 'node:events'
import { readdir, utimes, writeFile } from 'node:fs/promises'
import { request } from 'node:http'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import sharp from 'sharp'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'
import { Almacen } from './almacen.ts'
import { CacheDeDisco } from './cacheDeDisco.ts'
import { Enlaces } from './enlaces.ts'

const ana = '00000000-0000-4000-8000-00000000000a'
const beto = '00000000-0000-4000-8000-00000000000b'

let servidor: ServidorDePrueba
/**
 * Without a `persona` the `&&` passes undefined on, so the client has no user's token and acts as
 * a visitor.
 */
const cubo = async (nombre: string, persona?: string) =>
  servidor.cliente(persona && (await servidor.token(persona))).storage.from(nombre)
const bytesGuardados = () => readdir(join(servidor.carpetaDatos, 'archivos/objetos'))

beforeAll(async () => {
  servidor = await abrirServidorDePrueba(join(import.meta.dirname, 'pruebas/proyecto'))
})
afterAll(() => servidor.cerrar())

describe('rights', () => {
  test('a person keeps files that no other person can see, sign, change or take', async () => {
    const deAna = await cubo('recibos', ana)
    const deBeto = await cubo('recibos', beto)
    const recibo = `${ana}/gastos/luz.txt`
    expect((await deAna.upload(recibo, 'luz 350')).error).toBeNull()

    // Taken before the refused uploads: the same listing afterwards shows that their bytes were
    // dropped too, not just their rows.
    const antes = await bytesGuardados()
    expect((await deBeto.upload(recibo, 'robado', { upsert: true })).error).toMatchObject({
      statusCode: '403',
    })
    expect((await deBeto.upload(`${ana}/otro.txt`, 'x')).error).toMatchObject({ statusCode: '403' })
    expect(await bytesGuardados()).toEqual(antes)

    // Reading answers 404 and not 403, so that `beto` does not learn that the file exists. The
    // batch of links says the same within its data, and listing and removing just come back empty.
    expect((await deBeto.download(recibo)).error).toMatchObject({ statusCode: '404' })
    expect((await deBeto.createSignedUrl(recibo, 60)).error).toMatchObject({ statusCode: '404' })
    expect((await deBeto.createSignedUrls([recibo], 60)).data).toMatchObject([
      { path: recibo, signedUrl: null },
    ])
    expect((await deBeto.list(`${ana}/gastos`)).data).toEqual([])
    expect((await deBeto.remove([recibo])).data).toEqual([])
    expect((await deBeto.copy(recibo, `${beto}/copia.txt`)).error).toMatchObject({ statusCode: '404' })
    // Here the source is her own and visible; it is the new place under `beto` that is refused, so
    // the answer is 403 and not 404.
    expect((await deAna.move(recibo, `${beto}/regalo.txt`)).error).toMatchObject({ statusCode: '403' })
    expect((await fetch(deAna.getPublicUrl(recibo).data.publicUrl)).status).toBe(404)
    expect(await (await deAna.download(recibo)).data?.text()).toBe('luz 350')
  })

  test('whoever may add but not read can still leave a file', async () => {
    const buzon = await cubo('recibos')
    expect((await buzon.upload('buzon/queja.txt', 'frío')).error).toBeNull()
    expect((await buzon.upload('buzon/queja.txt', 'otra')).error).toMatchObject({ statusCode: '409' })
    expect((await buzon.download('buzon/queja.txt')).error).toMatchObject({ statusCode: '404' })
  })

  test('a long row of one sign keeps nobody waiting', async () => {
    const largo = 60_000
    const pedir = (ruta: string, tipo: string, body: string) =>
      fetch(`${servidor.url}/storage/v1/object/${ruta}`, {
        method: 'POST',
        headers: { authorization: `Bearer ${servidor.claves.publica}`, 'content-type': tipo },
        body,
      })
    // The spaces lie between two letters, so a pattern that looks for blanks at the end of a value
    // could try again from each one, some 1.8 thousand million steps for 60,000 spaces. The
    // slashes in the prefix below do the same for a path.
    const sobre = `--x\r\ncontent-disposition: form-data; filename="a"\r\ncontent-type: a${' '.repeat(largo)}b\r\n\r\n\r\n--x--`
    const inicio = process.cpuUsage()
    await pedir('recibos/buzon/a', 'multipart/form-data; boundary=x', sobre)
    await pedir('list/recibos', 'application/json', JSON.stringify({ prefix: `a${'/'.repeat(largo)}b` }))
    // Of its own work alone: what others do on this machine takes time as well.
    expect(process.cpuUsage(inicio).user).toBeLessThan(1_500_000)
  })

  // Each row gives the title, the boundary and how many fields to write. A boundary may have 70
  // characters at most, so 71 is refused on the headers alone, with no field sent; the other case
  // sends five fields of 20,000 bytes.
  test.each([
    ['fields without end', 'x', 5],
    ['a boundary that no search would be done with', 'x'.repeat(71), 0],
  ])('%s are refused before the rest has come', async (_, limite, campos) => {
    const formulario = request(`${servidor.url}/storage/v1/object/recibos/buzon/a`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${servidor.claves.publica}`,
        'content-type': `multipart/form-data; boundary=${limite}`,
        'transfer-encoding': 'chunked',
      },
    })
    // The form is never ended, so an answer can only come if the server refuses early.
    // `flushHeaders` sends the head even when no field follows, and errors are swallowed because
    // the server may close the connection while fields are still being written.
    formulario.on('error', () => {}).flushHeaders()
    for (let campo = 0; campo < campos; campo++) {
      formulario.write(
        `--x\r\ncontent-disposition: form-data; name="${campo}"\r\n\r\n${'a'.repeat(20_000)}\r\n`,
      )
    }
    const [respuesta] = await once(formulario, 'response')
    expect(respuesta.statusCode).toBe(400)
    formulario.destroy()
  })

  test('only the service key manages buckets', async () => {
    const servicio = servidor.cliente(servidor.claves.servicio).storage
    expect((await servidor.cliente().storage.createBucket('mio')).error).toMatchObject({ statusCode: '403' })
    expect((await servicio.createBucket('temporal', { public: true, fileSizeLimit: '1KB' })).error).toBeNull()
    expect((await servicio.getBucket('temporal')).data).toMatchObject({ public: true, file_size_limit: 1024 })
    expect((await servicio.from('temporal').upload('a.txt', 'a')).error).toBeNull()
    expect((await servicio.deleteBucket('temporal')).error).toMatchObject({ statusCode: '409' })
    expect((await servicio.emptyBucket('temporal')).error).toBeNull()
    expect((await servicio.deleteBucket('temporal')).error).toBeNull()
  })
})

describe('files', () => {
  test('an upload never replaces a file unless asked to, and a broken one replaces nothing', async () => {
    const fotos = await cubo('fotos', ana)
    const nombre = `${ana}/carta`
    const primera = await fotos.upload(nombre, new Blob(['uno'], { type: 'text/plain' }), {
      cacheControl: '60',
    })
    expect(primera.data?.path).toBe(nombre)
    expect((await fotos.upload(nombre, 'dos')).error).toMatchObject({ statusCode: '409' })

    // For the 413 the limit of `fotos` must lie below 100,001 bytes. The stream after it has no
    // length to declare and never ends, so the server has to count what arrives and cut it off.
    const grande = new Blob([new Uint8Array(100_001)], { type: 'image/png' })
    expect((await fotos.upload(nombre, grande, { upsert: true })).error).toMatchObject({ status: 413 })
    const sinMedida = new ReadableStream({
      pull: (control) => control.enqueue(new Uint8Array(60_000)),
    })
    expect((await fotos.update(nombre, sinMedida)).error).not.toBeNull()
    // The declared type is one that `fotos` admits, so only the content can give it away; the next
    // one has a type that is not on the list.
    const programa = new Blob(['MZ\x90 program'], { type: 'image/png' })
    expect((await fotos.update(nombre, programa)).error).toMatchObject({ status: 415 })
    const ajeno = new Blob(['%PDF'], { type: 'application/pdf' })
    expect((await fotos.update(nombre, ajeno)).error).toMatchObject({ status: 415 })
    const { publicUrl } = fotos.getPublicUrl(nombre).data
    const respuesta = await fetch(publicUrl)
    expect(respuesta.headers.get('cache-control')).toBe('max-age=60')
    expect(await respuesta.text()).toBe('uno')

    // Replacing updates the row in place, so the id stays while the version and the content
    // change.
    expect((await fotos.update(nombre, 'tres')).data?.id).toBe(primera.data?.id)
    expect(await (await fetch(publicUrl)).text()).toBe('tres')
  })

  test('a folder lists its subfolders and files, filtered, sorted and in pages', async () => {
    const recibos = await cubo('recibos', ana)
    for (const nombre of [
      'sitio-b.txt',
      'sitio-a.txt',
      'Sitio_c.txt',
      'logo.txt',
      'viejos/x.txt',
      'viejos/y.txt',
    ]) {
      expect((await recibos.upload(`${ana}/lista/${nombre}`, 'abc')).error).toBeNull()
    }
    const nombres = async (...pedido: Parameters<typeof recibos.list>) =>
      (await recibos.list(...pedido)).data?.map((uno) => uno.name)
    // Folders come first, then names in an order that is neither by bytes, which would put
    // `Sitio_c.txt` before `logo.txt`, nor by bytes in lower case, which would put it last since
    // `_` comes after `-`.
    expect(await nombres(`${ana}/lista`)).toEqual([
      'viejos',
      'logo.txt',
      'Sitio_c.txt',
      'sitio-a.txt',
      'sitio-b.txt',
    ])
    const ultimas = { search: 'sitio-', limit: 300, sortBy: { column: 'created_at', order: 'desc' } }
    expect(await nombres(`${ana}/lista/`, ultimas)).toEqual(['sitio-a.txt', 'sitio-b.txt'])
    // Folders count for the paging: `viejos` is 0, `logo.txt` 1 and `Sitio_c.txt` 2.
    expect(await nombres(`${ana}/lista`, { limit: 1, offset: 2 })).toEqual(['Sitio_c.txt'])
    expect((await recibos.list(`${ana}/lista`, { search: 'logo' })).data?.[0]?.metadata?.size).toBe(3)
  })

  test('files move, are copied, described and removed', async () => {
    const recibos = await cubo('recibos', ana)
    await recibos.upload(`${ana}/t/a.txt`, 'contenido')
    expect((await recibos.move(`${ana}/t/a.txt`, `${ana}/t/b.txt`)).error).toBeNull()
    expect((await recibos.copy(`${ana}/t/b.txt`, `${ana}/t/c.txt`)).error).toBeNull()
    expect((await recibos.exists(`${ana}/t/a.txt`)).data).toBe(false)
    expect((await recibos.info(`${ana}/t/b.txt`)).data).toMatchObject({ size: 9 })
    // Removing a name that is not there is no error; only the one deleted row comes back. The copy
    // still reads afterwards because it was given bytes of its own.
    expect((await recibos.remove([`${ana}/t/b.txt`, `${ana}/t/nada.txt`])).data).toHaveLength(1)
    expect(await (await recibos.download(`${ana}/t/c.txt`)).data?.text()).toBe('contenido')
  })

  test.each(['../fuera.txt', 'a/%2e%2e/b', 'a//b', 'a/./b', 'a\\b', 'a\u0000b'])(
    'refuses the name %j',
    async (nombre) => {
      // Encoding the whole name keeps `fetch` from tidying away dots and slashes: `a/%2e%2e/b`
      // reaches the server with its percent signs and is refused for them. The service key rules
      // out a refusal for lack of rights.
      const respuesta = await fetch(
        `${servidor.url}/storage/v1/object/recibos/${encodeURIComponent(nombre)}`,
        {
          method: 'POST',
          headers: { authorization: `Bearer ${servidor.claves.servicio}` },
          body: 'x',
        },
      )
      expect(respuesta.status).toBe(400)
    },
  )

  test('a name that cannot exist is the caller’s mistake', async () => {
    // The `%00` is a zero byte, which PostgreSQL's text cannot hold; without a check the query
    // would fail as a fault of the server.
    expect((await fetch(`${servidor.url}/storage/v1/object/public/fotos/a%00b`)).status).toBe(400)
  })

  test('a type that no header can carry is not repeated', async () => {
    const fotos = await cubo('fotos', ana)
    const cuerpo =
      '--x\r\ncontent-disposition: form-data; filename="a"\r\ncontent-type: text/plain;\u3000a\r\n\r\nhola\r\n--x--'
    const contentType = 'multipart/form-data; boundary=x'
    expect((await fotos.upload(`${ana}/rara`, cuerpo, { contentType })).error).toBeNull()
    const respuesta = await fetch(fotos.getPublicUrl(`${ana}/rara`).data.publicUrl)
    expect([respuesta.headers.get('content-type'), await respuesta.text()]).toEqual([
      'application/octet-stream',
      'hola',
    ])
  })

  test('parts of a video are served by range', async () => {
    const fotos = await cubo('fotos', ana)
    await fotos.upload(`${ana}/v.txt`, '0123456789')
    const { publicUrl } = fotos.getPublicUrl(`${ana}/v.txt`).data
    const pedir = (range: string) => fetch(publicUrl, { headers: { range } })
    // Both ends count: 2-4 of `0123456789` is `234`. `-3` means the last three, and `10-` starts
    // behind the last byte, which is 9, hence 416.
    const medio = await pedir('bytes=2-4')
    expect([medio.status, medio.headers.get('content-range'), await medio.text()]).toEqual([
      206,
      'bytes 2-4/10',
      '234',
    ])
    expect(await (await pedir('bytes=-3')).text()).toBe('789')
    expect((await pedir('bytes=10-')).status).toBe(416)
    const etiqueta = medio.headers.get('etag') ?? ''
    expect((await fetch(publicUrl, { headers: { 'if-none-match': etiqueta } })).status).toBe(304)
  })
})

describe('signed links', () => {
  test('open their one file until they expire', async () => {
    const recibos = await cubo('recibos', ana)
    await recibos.upload(`${ana}/f/uno dos.txt`, 'uno')
    await recibos.upload(`${ana}/f/otro.txt`, 'otro')
    const firmado = (await recibos.createSignedUrl(`${ana}/f/uno dos.txt`, 60, { download: 'luz.txt' })).data
    const respuesta = await fetch(firmado?.signedUrl ?? '')
    expect(await respuesta.text()).toBe('uno')
    expect(respuesta.headers.get('content-disposition')).toBe("attachment; filename*=UTF-8''luz.txt")
    // The signature covers the path: the same token on another file of the same person is refused.
    expect((await fetch(firmado?.signedUrl.replace('uno%20dos', 'otro') ?? '')).status).toBe(400)
    // An access token with a matching `url` inside must not pass for a link, even though it names
    // the right path.
    const claveDeAcceso = await servidor.token(ana, { url: `/object/sign/recibos/${ana}/f/otro.txt` })
    const falsa = `${servidor.url}/storage/v1/object/sign/recibos/${ana}/f/otro.txt?token=${claveDeAcceso}`
    expect((await fetch(falsa)).status).toBe(400)

    const varios = await recibos.createSignedUrls([`${ana}/f/otro.txt`, `${ana}/f/nada.txt`], 60)
    expect(varios.data).toMatchObject([{ error: null }, { signedUrl: null, error: expect.any(String) }])
    expect((await fetch(varios.data?.[0]?.signedUrl ?? '')).status).toBe(200)
    const vencido = await new Enlaces(servidor.claves.firma).firmar(
      `/object/sign/recibos/${ana}/f/otro.txt`,
      -1,
    )
    expect((await fetch(`${servidor.url}/storage/v1${vencido}`)).status).toBe(400)
  })

  test('let a visitor upload one file', async () => {
    const permiso = await (await cubo('recibos', ana)).createSignedUploadUrl(`${ana}/subida.txt`)
    const visitante = await cubo('recibos')
    const { path, token } = permiso.data ?? { path: '', token: '' }
    expect((await visitante.uploadToSignedUrl(path, token, 'hola')).error).toBeNull()
    // The link is not used up by the first upload; the second fails because the link was made
    // without leave to replace and the name is now taken.
    expect((await visitante.uploadToSignedUrl(path, token, 'dos')).error).toMatchObject({ statusCode: '409' })
    expect((await visitante.uploadToSignedUrl(`${ana}/otra.txt`, token, 'x')).error).not.toBeNull()
    expect(await (await (await cubo('recibos', ana)).download(path)).data?.text()).toBe('hola')
  })

  test('to upload end with the session that asked for them', async () => {
    const [sesion] = await servidor.base.consultar<{ id: string }>(
      `with quien as (insert into auth.users (id) values ($1) returning id)
       insert into auth.sessions (user_id, method) select id, 'password' from quien returning id`,
      [ana],
    )
    const token = await servidor.token(ana, { session_id: sesion?.id })
    const suyo = servidor.cliente(token).storage.from('recibos')
    const pedir = async (nombre: string) => (await suyo.createSignedUploadUrl(`${ana}/${nombre}.txt`)).data
    // Both links are made while the session lives. Using one before and one after it is deleted
    // leaves the end of the session as what decides.
    const [una, otra] = [await pedir('una'), await pedir('otra')]
    const visitante = await cubo('recibos')
    const subir = (enlace: typeof una) =>
      visitante.uploadToSignedUrl(enlace?.path ?? '', enlace?.token ?? '', 'x')
    expect((await subir(una)).error).toBeNull()
    await servidor.base.consultar('delete from auth.sessions where id = $1', [sesion?.id])
    expect((await subir(otra)).error?.message).toContain('session')
  })
})

describe('what browsers would run', () => {
  test.each([
    [
      'image/svg+xml',
      '<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>',
      expect.stringMatching(/^inline.*\.svg$/),
    ],
    ['text/html', '<script>alert(1)</script>', expect.stringContaining('attachment')],
  ])('%s is shut in a sandbox', async (tipo, texto, disposicion) => {
    const fotos = await cubo('fotos', ana)
    const nombre = `${ana}/hostil-${tipo.length}`
    await fotos.upload(nombre, new Blob([texto], { type: tipo }))
    // Asked for plainly and as a rendition, an SVG must come with the same headers both times.
    // HTML is no picture, so its rendition is refused and there are no headers to look at.
    for (const transform of [undefined, { width: 20 }]) {
      const { publicUrl } = fotos.getPublicUrl(nombre, { transform }).data
      const respuesta = await fetch(publicUrl, { headers: { origin: 'http://otro.test' } })
      if (transform && tipo === 'text/html') {
        expect(respuesta.status).toBe(400)
        continue
      }
      expect(respuesta.headers.get('content-security-policy')).toMatch(/^sandbox;/)
      expect(respuesta.headers.get('x-content-type-options')).toBe('nosniff')
      expect(respuesta.headers.get('content-disposition')).toEqual(disposicion)
      expect(respuesta.headers.get('access-control-allow-origin')).toBe('*')
    }
  })
})

describe('renditions of pictures', () => {
  test('come in the next size up from the one asked for, never larger than the picture, only to those who may see it', async () => {
    const foto = await sharp({ create: { width: 900, height: 600, channels: 3, background: 'red' } })
      .jpeg()
      .toBuffer()
    const fotos = await cubo('fotos', ana)
    await fotos.upload(`${ana}/taco.jpg`, foto, { contentType: 'image/jpeg' })
    const medir = async (transform: object, accept = 'image/webp,*/*') => {
      const { publicUrl } = fotos.getPublicUrl(`${ana}/taco.jpg`, { transform }).data
      const respuesta = await fetch(publicUrl, { headers: { accept } })
      if (!respuesta.ok) return respuesta.status
      const { width, height, format } = await sharp(await respuesta.arrayBuffer()).metadata()
      return `${width}x${height} ${format}`
    }
    // The picture is 900 by 600, so width 384 in proportion gives 600 × 384 / 900 = 256. Sides go
    // up to the next size, 120 to 160, and with `fill` each by itself, 50 to 64 and 150 to 160. At
    // 1024 the picture's own size is the end, and 5000 is refused. Without WebP in `accept` it
    // comes as JPEG.
    expect(await medir({ width: 384, height: 384, resize: 'contain', quality: 72 })).toBe('384x256 webp')
    expect(await medir({ width: 120, height: 120 }, '*/*')).toBe('160x160 jpeg')
    expect(await medir({ width: 50, height: 150, resize: 'fill' })).toBe('64x160 webp')
    expect(await medir({ width: 1024, height: 1024, resize: 'contain' })).toBe('900x600 webp')
    expect(await medir({ width: 5000 })).toBe(400)

    const recibos = await cubo('recibos', ana)
    await recibos.upload(`${ana}/foto.jpg`, foto, { contentType: 'image/jpeg' })
    const transform = { width: 30 }
    expect(
      (await (await cubo('recibos', beto)).download(`${ana}/foto.jpg`, { transform })).error,
    ).not.toBeNull()
    expect((await recibos.download(`${ana}/foto.jpg`, { transform })).data?.type).toBe('image/jpeg')
    const firmado =
      (await recibos.createSignedUrl(`${ana}/foto.jpg`, 60, { transform })).data?.signedUrl ?? ''
    // The measures are in the link: the added `width=300` changes nothing, and the 30 that was
    // signed goes up to 64.
    const miniatura = await fetch(`${firmado}&width=300`)
    expect((await sharp(await miniatura.arrayBuffer()).metadata()).width).toBe(64)
    // A link to a small rendition must not open the original; the path it was signed for is
    // another.
    expect((await fetch(firmado.replace('render/image', 'object'))).status).toBe(400)
  })

  test('a broken one does not tell where it is stored', async () => {
    const foto = await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
      .avif()
      .toBuffer()
    // Where its parts lie: far behind its end.
    foto.fill(255, foto.indexOf('iloc') + 14, foto.indexOf('iloc') + 30)
    const fotos = await cubo('fotos', ana)
    await fotos.upload(`${ana}/rota`, foto, { contentType: 'image/png' })
    const transform = { width: 64 }
    const respuesta = await fetch(fotos.getPublicUrl(`${ana}/rota`, { transform }).data.publicUrl)
    expect(respuesta.status).toBe(400)
    expect(await respuesta.text()).not.toContain(servidor.carpetaDatos)
  })

  test('one that goes over its pixels hundreds of times is not made', async () => {
    // Puts the length before the data, counting its own two bytes: six bytes of data give 8. The
    // high byte is fixed at 0, so a part can hold 253 bytes of data at most.
    const parte = (marca: number, ...datos: number[]) => [0xff, marca, 0, datos.length + 2, ...datos]
    const unSigno = [1, ...Array<number>(15).fill(0), 0]
    const fotoDe = (pasadas: number) => {
      // Thirteen bits of each coefficient, one by one.
      const finas = Array.from({ length: pasadas }, (_, i) => {
        // Fourteen passes belong to one `cual`, going down from bit 13 to 0: `i` = 0 gives 1 and
        // 13, `i` = 14 gives 2 and 13. With 300 passes the last, `i` = 299, is at 22 and 8.
        const [cual, bit] = [1 + Math.floor(i / 14), 13 - (i % 14)]
        return [...parte(0xda, 1, 1, 0, cual, cual, (bit === 13 ? 0 : (bit + 1) << 4) | bit), 0x7f]
      })
      return Buffer.from([
        ...[
          0xff,
          0xd8,
          ...parte(0xdb, 0, ...Array<number>(64).fill(1)),
          ...parte(0xc2, 8, 0, 8, 0, 8, 1, 1, 0x11, 0),
        ],
        ...[
          ...parte(0xc4, 0x00, ...unSigno),
          ...parte(0xc4, 0x10, ...unSigno),
          ...parte(0xda, 1, 1, 0, 0, 0, 0),
          0x7f,
        ],
        ...[...finas.flat(), 0xff, 0xd9],
      ])
    }
    const fotos = await cubo('fotos', ana)
    // A pass takes 11 bytes, so 300 of them are 3,300 and the file stays tiny: the refusal cannot
    // rest on its size.
    const estados = [14, 300].map(async (pasadas) => {
      await fotos.upload(`${ana}/lenta${pasadas}`, fotoDe(pasadas), { contentType: 'image/jpeg' })
      const transform = { width: 64 }
      return (await fetch(fotos.getPublicUrl(`${ana}/lenta${pasadas}`, { transform }).data.publicUrl)).status
    })
    expect(await Promise.all(estados)).toEqual([200, 400])
  })

  test('whoever asks for every size gets a few, each made once', async () => {
    const foto = await sharp({ create: { width: 800, height: 600, channels: 3, background: 'blue' } })
      .png()
      .toBuffer()
    const fotos = await cubo('fotos', ana)
    await fotos.upload(`${ana}/mole.png`, foto, { contentType: 'image/png' })
    // All 490 requests differ, with widths from 110 to 599 and qualities from 30 to 99, yet
    // sixteen tags at most may come back: nearby wishes have to share one rendition.
    const respuestas = await Promise.all(
      Array.from({ length: 490 }, (_, numero) =>
        fetch(
          fotos.getPublicUrl(`${ana}/mole.png`, {
            transform: { width: 110 + numero, quality: 30 + (numero % 70) },
          }).data.publicUrl,
        ),
      ),
    )
    for (const respuesta of respuestas) expect(respuesta.status).toBe(200)
    const distintas = new Set(respuestas.map((respuesta) => respuesta.headers.get('etag')))
    expect(distintas.size).toBeLessThanOrEqual(16)
  })

  test('whoever has many made keeps nobody else waiting', async () => {
    const foto = await sharp({ create: { width: 3000, height: 2000, channels: 3, background: 'green' } })
      .png()
      .toBuffer()
    const subir = async (persona: string, nombre: string) => {
      const fotos = await cubo('fotos', persona)
      await fotos.upload(`${persona}/${nombre}.png`, foto, { contentType: 'image/png' })
      const transform = { width: 64 }
      return fotos.getPublicUrl(`${persona}/${nombre}.png`, { transform }).data.publicUrl
    }
    const deAna = await Promise.all(Array.from({ length: 16 }, (_, i) => subir(ana, `muchas${i}`)))
    const deBeto = await subir(beto, 'una')
    let hechas = 0
    const todas = deAna.map((una) => fetch(una).then(() => hechas++))
    // Waiting for the first of hers makes sure that her work is under way. Served in order of
    // arrival, `beto` would come after all 16; fewer than 10 done by then shows that he was let in
    // between.
    await Promise.race(todas)
    expect((await fetch(deBeto)).status).toBe(200)
    expect(hechas).toBeLessThan(10)
    await Promise.all(todas)
  })
})

test('finished pictures make room for the next at the cost of whoever has the most', async () => {
  const carpeta = join(servidor.carpetaDatos, 'guardadas')
  // Room for 100 bytes, with the first letter as the owner. After `b1` and the three of a, 90 are
  // taken, and `c1` makes 110. The a's hold the most with 60, so one of them goes, and as `a1` was
  // just looked up, it is `a2`.
  const cache = new CacheDeDisco(carpeta, 100, (nombre) => nombre.charAt(0))
  const guardar = (nombre: string, tamano: number) => cache.guardar(nombre, new Uint8Array(tamano))
  await guardar('b1', 30)
  for (const nombre of ['a1', 'a2', 'a3']) await guardar(nombre, 20)
  await cache.buscar('a1')
  await guardar('c1', 20)
  expect((await readdir(carpeta)).sort()).toEqual(['a1', 'a3', 'b1', 'c1'])
  // The next start knows whose they are.
  await new CacheDeDisco(carpeta, 100, (nombre) => nombre.charAt(0)).guardar('a4', new Uint8Array(20))
  // With `a4` there are 110 again, and again an a has to go: `b1` is the oldest of all, but its
  // owner has less. Five files less one leaves four.
  expect(await cache.buscar('b1')).toMatchObject({ tamano: 30 })
  expect(await readdir(carpeta)).toHaveLength(4)
})

test('files leave room for the orders on the disk', async () => {
  const carpeta = join(servidor.carpetaDatos, 'archivos/objetos')
  const dicho = vi.spyOn(console, 'error').mockReturnValue()
  const antes = await bytesGuardados()
  // No disk has 1e18 bytes left over, so this store counts as full from the start. Both ways in
  // are tried, receiving and copying, and neither may leave anything in the folder.
  const lleno = new Almacen(carpeta, 1e18)
  for (const otra of [lleno.recibir(Readable.from(['foto']), 100), lleno.copiar(antes[0] ?? '')]) {
    await expect(otra).rejects.toMatchObject({ estado: 507 })
  }
  expect(await bytesGuardados()).toEqual(antes)
  expect(dicho).toHaveBeenCalledTimes(2)
  dicho.mockRestore()
})

test('bytes that a killed process left without a row are swept at the next start', async () => {
  const recibos = await cubo('recibos', ana)
  await recibos.upload(`${ana}/queda.txt`, 'queda')
  const carpeta = join(servidor.carpetaDatos, 'archivos/objetos')
  // Neither file has a row. `huerfano` is set back two days and has to go; `llegando` is fresh, as
  // the bytes of an upload whose row is still to be written would be, and has to stay.
  await writeFile(join(carpeta, 'huerfano'), 'a medias')
  await writeFile(join(carpeta, 'llegando'), 'a med')
  const antier = new Date(Date.now() - 2 * 86_400_000)
  await utimes(join(carpeta, 'huerfano'), antier, antier)
  await new Almacen(carpeta).barrer(servidor.base)
  expect(await bytesGuardados()).not.toContain('huerfano')
  expect(await bytesGuardados()).toContain('llegando')
  expect(await (await recibos.download(`${ana}/queda.txt`)).data?.text()).toBe('queda')
})
