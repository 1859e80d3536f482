import { readdir, readFile } from 'node:fs/promises'
import { request } from 'node:http'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { Decoder, Demuxer, Encoder, FilterAPI, Muxer } from 'node-av/api'
import { AV_LOG_QUIET, FF_ENCODER_LIBX264 } from 'node-av/constants'
import { Log } from 'node-av/lib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'
import { convertirVideo } from './convertirVideo.ts'

let servidor: ServidorDePrueba
let carpeta: string
let filmado: Buffer<ArrayBuffer>

beforeAll(async () => {
  Log.setLevel(AV_LOG_QUIET)
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
  carpeta = servidor.carpetaDatos
  filmado = await filmar(join(carpeta, 'filmado.mp4'))
}, 120_000)
afterAll(() => servidor.cerrar())

/** Three seconds of a moving test picture, 320 by 180. */
async function filmar(ruta: string): Promise<Buffer<ArrayBuffer>> {
  {
    await using entrada = await Demuxer.open('testsrc2=size=320x180:rate=30:duration=3', { format: 'lavfi' })
    const pista = entrada.video()
    if (!pista) throw new Error('no test picture')
    using lector = await Decoder.create(pista)
    using filtro = FilterAPI.create('format=yuv420p')
    using escritor = await Encoder.create(FF_ENCODER_LIBX264, { decoder: lector, filter: filtro })
    await using archivo = await Muxer.open(ruta)
    const destino = archivo.addStream(escritor)
    const cuadros = filtro.frames(lector.frames(entrada.packets(pista.index)))
    for await (using paquete of escritor.packets(cuadros)) await archivo.writePacket(paquete, destino)
  }
  return Buffer.from(await readFile(ruta))
}

/** The same video as a phone writes it that was held upright. */
function deCelularParado(video: Buffer<ArrayBuffer>): Buffer<ArrayBuffer> {
  const girado = Buffer.from(video)
  const matriz = girado.indexOf('tkhd') + 44
  const uno = 0x10000
  for (const [lugar, valor] of [0, uno, 0, -uno, 0, 0, 180 * uno, 0, 0x40000000].entries()) {
    girado.writeInt32BE(valor, matriz + lugar * 4)
  }
  return girado
}

interface Video {
  readonly id: string
  readonly estado: string
  readonly url: string
  readonly duracion: number
  readonly pesos: Readonly<Record<string, number>>
}

async function comoQuien(correo: string) {
  const cliente = servidor.cliente()
  const { data } = await cliente.auth.signInWithPassword({ email: correo, password: servidor.claves.demo })
  const authorization = `Bearer ${data.session?.access_token}`
  const pedir = async (
    camino: string,
    opciones: RequestInit = {},
  ): Promise<{ estado: number; cuerpo: Video }> => {
    const respuesta = await fetch(`${servidor.url}/api/medios${camino}`, {
      ...opciones,
      headers: { authorization },
    })
    return { estado: respuesta.status, cuerpo: (await respuesta.json()) as Video }
  }
  return {
    authorization,
    pedir,
    subir: (body: string | Uint8Array<ArrayBuffer>, consulta = 'inicio=0&nombre=Trompo.mp4') =>
      pedir(`/videos?${consulta}`, { method: 'POST', body }),
    terminado: (id: string) =>
      expect
        .poll(async () => (await pedir(`/videos/${id}`)).cuerpo, { timeout: 60_000, interval: 200 })
        .toMatchObject({ estado: expect.stringMatching(/listo|error/) })
        .then(async () => (await pedir(`/videos/${id}`)).cuerpo),
  }
}

test('a video of a phone becomes two films and a picture, upright, for this restaurant alone', async () => {
  const ana = await comoQuien('admin@demo.test')
  const { estado, cuerpo } = await ana.subir(deCelularParado(filmado), `inicio=1&nombre=${'é'.repeat(100)}`)
  expect({ estado, cuerpo }).toMatchObject({ estado: 200, cuerpo: { nombre: 'é'.repeat(80) } })
  const video = await ana.terminado(cuerpo.id)
  expect(video).toMatchObject({ estado: 'listo', progreso: 100, bytes_original: filmado.length })
  expect(video.url).toMatch(/^\/medios\/[0-9a-f-]{36}\/[a-z0-9]{10,40}\/1080\.mp4$/)
  expect(video.url).toContain(video.id)
  expect(video.duracion).toBeCloseTo(2, 0)

  for (const parte of ['1080.mp4', '720.mp4', 'poster.jpg']) {
    const respuesta = await fetch(servidor.url + video.url.replace('1080.mp4', parte))
    expect(respuesta.headers.get('content-type')).toBe(parte.endsWith('jpg') ? 'image/jpeg' : 'video/mp4')
    const bytes = Buffer.from(await respuesta.arrayBuffer())
    expect(bytes.length).toBe(video.pesos[parte.split('.')[0] ?? ''])
    await using leido = await Demuxer.open(bytes)
    expect(leido.streams).toHaveLength(1)
    expect(leido.video()?.codecpar).toMatchObject({ width: 180, height: 320 })
  }
  const tramo = await fetch(servidor.url + video.url, { headers: { range: 'bytes=0-7' } })
  expect([tramo.status, (await tramo.text()).slice(4)]).toEqual([206, 'ftyp'])

  const otra = await comoQuien('admin@otro.test')
  expect((await otra.pedir('/videos')).cuerpo).toEqual([])
  for (const method of ['GET', 'DELETE']) {
    expect((await otra.pedir(`/videos/${video.id}`, { method })).estado).toBe(404)
  }
  expect((await (await comoQuien('cajero@demo.test')).subir(filmado)).estado).toBe(403)
  expect((await fetch(`${servidor.url}/api/medios/videos`)).status).toBe(401)

  expect((await ana.pedir(`/videos/${video.id}`, { method: 'DELETE' })).estado).toBe(200)
  expect((await fetch(servidor.url + video.url)).status).toBe(404)
  expect(await readdir(join(carpeta, 'medios'))).toEqual([])
})

test('files that are no videos are refused by what they hold', async () => {
  const ana = await comoQuien('admin@demo.test')
  // A play list would have the server read its own files and ask other machines.
  const lista = '#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nfile:///etc/passwd\n#EXT-X-ENDLIST\n'
  expect(await ana.subir(lista)).toMatchObject({ estado: 415, cuerpo: { error: expect.any(String) } })
  const disfrazada = Buffer.concat([Buffer.from('\0\0\0\bfree'), Buffer.from(lista)])
  const { cuerpo } = await ana.subir(disfrazada)
  expect(await ana.terminado(cuerpo.id)).toMatchObject({
    estado: 'error',
    error: 'No pudimos leer este video. Guárdalo como MP4 y vuelve a subirlo.',
  })
  expect(await subirPorPartes(ana.authorization, 95)).toBe(413)
})

/**
 * Sends so many megabytes and one byte more, piece by piece: at once they would hold up the server, which runs in this
 * process, for longer than it keeps a connection.
 */
function subirPorPartes(authorization: string, megas: number): Promise<number | undefined> {
  const parte = new Uint8Array(1024 ** 2)
  const headers = { authorization, 'content-length': megas * parte.length + 1 }
  return new Promise((responder, fallar) => {
    const opciones = { method: 'POST', agent: false, headers }
    const peticion = request(`${servidor.url}/api/medios/videos`, opciones, (respuesta) =>
      responder(respuesta.resume().statusCode),
    )
    peticion.on('error', fallar)
    Readable.from([...Array<Uint8Array>(megas).fill(parte), new Uint8Array(1)]).pipe(peticion)
  })
}

test('a conversion that takes too long ends', async () => {
  const origen = join(carpeta, 'filmado.mp4')
  const conversion = { origen, formato: 'mov', inicio: 0, carpeta } as const
  await expect(convertirVideo(conversion, () => {}, new AbortController().signal, 50)).rejects.toThrow(
    'demasiado pesado',
  )
})

test('a restaurant with many videos lets the others through', async () => {
  const [ana, otra] = await Promise.all([comoQuien('admin@demo.test'), comoQuien('admin@otro.test')])
  // Nothing is converted until all are waiting, however quick the machine is.
  await servidor.base.ejecutar(`
    create function esperar() returns trigger language plpgsql as $$ begin new.intentos = 3; return new; end $$;
    create trigger esperar before insert on medios_videos for each row execute function esperar();
    create table turnos (turno int generated always as identity, video uuid);
    create function anotar_turno() returns trigger language plpgsql as $$
      begin insert into turnos (video) values (new.id); return null; end $$;
    create trigger anotar_turno after update on medios_videos for each row
      when (old.estado = 'en_fila' and new.estado = 'procesando') execute function anotar_turno()`)
  for (let n = 0; n < 3; n++) await ana.subir(filmado)
  const suyo = (await otra.subir(filmado)).cuerpo.id
  await servidor.base.ejecutar(
    `drop trigger esperar on medios_videos; update medios_videos set intentos = 0 where estado = 'en_fila'`,
  )
  await ana.subir(filmado)
  expect(await otra.terminado(suyo)).toMatchObject({ estado: 'listo' })
  const turnos = await servidor.base.consultar<{ video: string }>(
    'select video from turnos order by turno limit 3',
  )
  expect(turnos.map(({ video }) => video)).toContain(suyo)
})

test('what others upload takes no video from a restaurant that has just signed up, and no other file does', async () => {
  const ana = await comoQuien('admin@demo.test')
  await servidor.base.ejecutar(`
    update companies set created_at = now();
    delete from privado.intentos where clave like 'videos%';
    insert into privado.intentos (clave, veces) values ('videos de nuevas', 300)`)
  const estados = async (cuerpos: readonly (string | Uint8Array<ArrayBuffer>)[]) => {
    const vistos: number[] = []
    for (const cuerpo of cuerpos) vistos.push((await ana.subir(cuerpo)).estado)
    return vistos
  }
  const video = Buffer.concat([Buffer.from('\0\0\0\bfree'), Buffer.from('nada')])
  expect(await estados(['x', 'x', 'x', 'x', video, video, video])).toEqual([
    415, 415, 415, 415, 200, 200, 200,
  ])
  expect(await ana.subir(video)).toMatchObject({
    estado: 429,
    cuerpo: { error: expect.stringContaining('es nuevo') },
  })
})
