import { setPriority } from 'node:os'
import { join } from 'node:path'
import { Decoder, Demuxer, Encoder, FilterAPI, Muxer } from 'node-av/api'
import {
  AV_LOG_QUIET,
  AV_PKT_DATA_DISPLAYMATRIX,
  AVCOL_TRC_ARIB_STD_B67,
  AVCOL_TRC_SMPTE2084,
  AVSEEK_FLAG_BACKWARD,
  FF_ENCODER_LIBX264,
  FF_ENCODER_MJPEG,
} from 'node-av/constants'
import { Filter, type Frame, Log, type Stream } from 'node-av/lib'
import type { Conversion } from './convertirVideo.ts'

// A process of its own: turns one uploaded file into what the site shows of it. The file may be made to do harm, so it
// is read as nothing but the video that its first bytes promise, and this process ends when it takes too much.

const SEGUNDOS = 20
const CUADROS_POR_SEGUNDO = 30
const PIXELES_MAXIMOS = 4096 * 4096
const MEMORIA_MAXIMA = 2_000 * 1024 ** 2
/** What phones, cameras and editing programs write. */
const CODECS =
  'h264,hevc,mpeg4,h263,vp8,vp9,libvpx,libvpx-vp9,av1,libdav1d,prores,mjpeg,aac,opus,vorbis,mp3,mp3float,pcm_s16le'

// The tills next door come first.
setPriority(10)
Log.setLevel(AV_LOG_QUIET)
setInterval(
  () => process.memoryUsage.rss() > MEMORIA_MAXIMA && process.kill(process.pid, 'SIGKILL'),
  50,
).unref()
process.on('disconnect', () => process.exit(1))

const { origen, formato, inicio, carpeta } = JSON.parse(process.argv[2] ?? '') as Conversion
const grande = join(carpeta, '1080.mp4')
const mediana = join(carpeta, '720.mp4')

const duracion = await filmar(origen, grande, {
  formato,
  inicio,
  lado: 1080,
  calidad: 24,
  tope: '5M',
  parte: [0, 85],
})
await filmar(grande, mediana, {
  formato: 'mov',
  inicio: 0,
  lado: 720,
  calidad: 25,
  tope: '2500K',
  parte: [85, 99],
})
await retratar(mediana, join(carpeta, 'poster.jpg'))
process.send?.({ duracion }, () => process.exit(0))

interface Toma {
  readonly formato: Conversion['formato']
  readonly inicio: number
  /** The shorter side measures no more than this. */
  readonly lado: number
  readonly calidad: number
  readonly tope: string
  /** Which part of the whole work this is, in percent. */
  readonly parte: readonly [number, number]
}

/** Writes the part of a video that the site repeats, without sound, and gives its length. */
async function filmar(entrada: string, salida: string, toma: Toma): Promise<number> {
  await using video = await abrir(entrada, toma.formato)
  const pista = pistaDe(video)
  using lector = await Decoder.create(pista, { threadCount: 2, exitOnError: false })
  using filtro = FilterAPI.create(filtrosPara(pista, toma.lado), { threads: 2 })
  using escritor = await Encoder.create(FF_ENCODER_LIBX264, {
    decoder: lector,
    filter: filtro,
    threadCount: 2,
    maxRate: toma.tope,
    bufSize: toma.tope,
    options: { preset: 'veryfast', crf: toma.calidad, profile: 'high' },
  })
  await using archivo = await Muxer.open(salida, { format: 'mp4', options: { movflags: 'faststart' } })
  const destino = archivo.addStream(escritor)

  const desde = Math.max(0, video.startTime) + toma.inicio
  if (toma.inicio > 0) await video.seek(desde, -1, AVSEEK_FLAG_BACKWARD)
  let visto = 0
  async function* tramo(): AsyncGenerator<Frame | null> {
    for await (const cuadro of lector.frames(video.packets(pista.index))) {
      if (!cuadro) continue
      const momento = Number(cuadro.pts) * cuadro.timeBase.toDouble() - desde
      if (momento >= SEGUNDOS) return
      if (momento < 0) {
        cuadro.free()
        continue
      }
      visto = momento
      yield cuadro
    }
  }
  const largo = Math.min(SEGUNDOS, Math.max(1, video.duration - toma.inicio))
  for await (using paquete of escritor.packets(filtro.frames(tramo()))) {
    await archivo.writePacket(paquete, destino)
    const [de, a] = toma.parte
    process.send?.({ progreso: Math.round(de + (a - de) * Math.min(1, visto / largo)) })
  }
  if (visto === 0) throw new Error('no moving picture')
  return visto
}

async function retratar(entrada: string, salida: string): Promise<void> {
  await using video = await abrir(entrada, 'mov')
  const pista = pistaDe(video)
  using lector = await Decoder.create(pista, { threadCount: 1 })
  using filtro = FilterAPI.create('scale=out_range=full,format=yuvj420p')
  await using archivo = await Muxer.open(salida, { format: 'image2', options: { update: true } })
  using escritor = await Encoder.create(FF_ENCODER_MJPEG, {
    decoder: lector,
    filter: filtro,
    options: { qmin: 4, qmax: 6 },
  })
  const destino = archivo.addStream(escritor)
  async function* primero() {
    for await (const cuadro of lector.frames(video.packets(pista.index))) {
      if (!cuadro) continue
      yield cuadro
      return
    }
  }
  for await (using paquete of escritor.packets(filtro.frames(primero())))
    await archivo.writePacket(paquete, destino)
}

function abrir(ruta: string, format: Conversion['formato']): Promise<Demuxer> {
  // Other formats, such as play lists, name further files to read.
  return Demuxer.open(ruta, {
    format,
    copyTs: true,
    options: { codec_whitelist: CODECS, protocol_whitelist: 'file' },
  })
}

function pistaDe(video: Demuxer): Stream {
  const pista = video.video()
  if (!pista) throw new Error('no video track')
  const { width, height } = pista.codecpar
  if (!(width > 0 && height > 0 && width * height <= PIXELES_MAXIMOS)) throw new Error('impossible size')
  return pista
}

function filtrosPara(pista: Stream, lado: number): string {
  const { colorTrc } = pista.codecpar
  const cuadros = pista.avgFrameRate.toDouble()
  const giro = giroDe(pista)
  return [
    `fps=${cuadros >= 1 && cuadros < CUADROS_POR_SEGUNDO ? cuadros : CUADROS_POR_SEGUNDO}`,
    // Wide or tall: the shorter side is what gives a rendition its name.
    `scale=w='if(gt(iw,ih),-2,min(iw,${lado}))':h='if(gt(iw,ih),min(ih,${lado}),-2)'`,
    'scale=w=trunc(iw*sar/2)*2:h=trunc(ih/2)*2,setsar=1',
    ...(giro === 90
      ? ['transpose=clock']
      : giro === 180
        ? ['hflip', 'vflip']
        : giro === 270
          ? ['transpose=cclock']
          : []),
    // Phones film more light than most screens show: there it would look grey. Not every system's package can mend that.
    ...((colorTrc === AVCOL_TRC_ARIB_STD_B67 || colorTrc === AVCOL_TRC_SMPTE2084) &&
    Filter.getByName('tonemapx')
      ? ['format=yuv420p10,tonemapx=tonemap=bt2390:t=bt709:m=bt709:p=bt709:r=tv:format=yuv420p']
      : []),
    'format=yuv420p',
  ].join(',')
}

/** How far a phone was turned while it filmed, clockwise. */
function giroDe(pista: Stream): number {
  const matriz = pista.codecpar.getCodedSideData(AV_PKT_DATA_DISPLAYMATRIX)
  if (!matriz || matriz.length < 8) return 0
  const grados = (Math.atan2(matriz.readInt32LE(4), matriz.readInt32LE(0)) * 180) / Math.PI
  return (Math.round(grados / 90) * 90 + 360) % 360
}
