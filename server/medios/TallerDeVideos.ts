/*
 * Runs up to two workers that take waiting videos from `medios_videos`, convert them and write the
 * outcome back to the row. A call to `despertar`, from outside or from the minute timer, starts a
 * worker, which goes on until it finds no row to take. During a conversion a heartbeat keeps the
 * row claimed and notices when it is gone. Each video has a folder named by its id, holding the
 * original and a subfolder with the results.
 */
import { mkdir, readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { BaseDatos } from '../database/base.ts'
import { BaseAusente } from '../database/errores.ts'
import { convertirVideo, VideoRechazado } from './convertirVideo.ts'
import { formatoDeVideo } from './formatoDeVideo.ts'

interface Pendiente {
  readonly id: string
  readonly clave: string
  readonly inicio: number
}

const A_LA_VEZ = 2
const RONDA_MS = 60_000
/**
 * Must stay far below the minute after which `#tomar` counts a row as abandoned: at 2 seconds,
 * some 30 beats fit in.
 */
const LATIDO_MS = 2_000
const UN_DIA_MS = 86_400_000
const PARTES_DE_VIDEO = ['1080.mp4', '720.mp4', 'poster.jpg'] as const

/**
 * Converts what restaurants have uploaded. Whose turn it is the database knows: what was waiting when a server ended is
 * done by the next one, or by another server of the same folder.
 */
export class TallerDeVideos {
  readonly #base: BaseDatos
  readonly #carpeta: string
  readonly #cierre = new AbortController()
  readonly #obreros = new Set<Promise<void>>()
  readonly #ronda: NodeJS.Timeout
  #avisos = 0

  constructor(base: BaseDatos, carpeta: string) {
    this.#base = base
    this.#carpeta = carpeta
    this.#ronda = setInterval(() => this.despertar(), RONDA_MS).unref()
    this.despertar()
    this.#barrer().catch(contar)
  }

  carpetaDe(id: string): string {
    return join(this.#carpeta, id)
  }

  originalDe(id: string): string {
    return join(this.carpetaDe(id), 'original')
  }

  olvidar(id: string): Promise<void> {
    return rm(this.carpetaDe(id), { recursive: true, force: true })
  }

  /** Something may be waiting. */
  despertar(): void {
    // Counted even when no worker can be added. A worker that read 4 here, found nothing and now
    // sees 5 looks once more, so a video that arrived during its query need not wait for the next
    // round.
    this.#avisos++
    if (this.#obreros.size >= A_LA_VEZ || this.#cierre.signal.aborted) return
    const obrero = this.#trabajar()
      .catch(contar)
      .finally(() => this.#obreros.delete(obrero))
    this.#obreros.add(obrero)
  }

  async cerrar(): Promise<void> {
    clearInterval(this.#ronda)
    this.#cierre.abort()
    // Aborted conversions still put their rows back in the queue, so the database has to stay open
    // until this resolves.
    await Promise.all(this.#obreros)
  }

  async #trabajar(): Promise<void> {
    while (!this.#cierre.signal.aborted) {
      const avisos = this.#avisos
      const video = await this.#tomar()
      if (video) await this.#convertir(video)
      else if (avisos === this.#avisos) return
    }
  }

  /**
   * The next video: one at a time for each restaurant, and first whose last turn is longest ago. One that has taken three
   * servers down with it is left alone.
   */
  async #tomar(): Promise<Pendiente | undefined> {
    // Taking a video counts as an attempt at once, so a crash counts too. After the third, a
    // heartbeat older than a minute makes the row an error; with fewer, it is taken again.
    // Restaurants with a live conversion are passed over, those without any turn yet come first,
    // and `skip locked` keeps two workers from waiting for the same row.
    const [video] = await this.#base.consultar<Pendiente>(
      `with perdidos as (
         update public.medios_videos set estado = 'error', error = 'No se pudo procesar el video.'
         where estado = 'procesando' and latido < now() - interval '1 minute' and intentos >= 3)
       update public.medios_videos set estado = 'procesando', latido = now(), intentos = intentos + 1
       where id = (
         select v.id from public.medios_videos v
         cross join lateral (
           select max(o.latido) as ultimo, coalesce(bool_or(o.estado = 'procesando' and o.latido > now() - interval '1 minute'), false) as ocupada
           from public.medios_videos o where o.company_id = v.company_id) empresa
         where (v.estado = 'en_fila' or v.estado = 'procesando' and v.latido < now() - interval '1 minute')
           and v.intentos < 3 and not empresa.ocupada
         order by empresa.ultimo nulls first, v.created_at
         limit 1 for update of v skip locked)
       returning id, clave, inicio::float8`,
    )
    return video
  }

  async #convertir({ id, clave, inicio }: Pendiente): Promise<void> {
    const borrado = new AbortController()
    const senal = AbortSignal.any([borrado.signal, this.#cierre.signal])
    let progreso = 0
    const latido = setInterval(async () => {
      const cambio = this.#anotar(id, 'progreso = $2, latido = now()', [progreso])
      // Only a clear false stops the work; a failed query counts as true, so a short database
      // outage does not throw away a conversion.
      if ((await cambio.catch(() => true)) === false) borrado.abort()
    }, LATIDO_MS)
    try {
      const carpeta = join(this.carpetaDe(id), clave)
      await mkdir(carpeta, { recursive: true, mode: 0o700 })
      const origen = this.originalDe(id)
      const formato = await formatoDeVideo(origen)
      if (!formato) throw new VideoRechazado('Ese archivo no es un video.')
      const avanzar = (nuevo: number) => {
        progreso = nuevo
      }
      const duracion = await convertirVideo({ origen, formato, inicio, carpeta }, avanzar, senal)
      // The sizes are keyed by the name before the dot: `1080`, `720` and `poster`.
      const pesos = await Promise.all(
        PARTES_DE_VIDEO.map(async (parte) => [parte.split('.')[0], (await stat(join(carpeta, parte))).size]),
      )
      const listo = await this.#anotar(
        id,
        `estado = 'listo', progreso = 100, latido = now(), duracion = $2, pesos = $3`,
        [duracion, Object.fromEntries(pesos)],
      )
      // Without a row to mark as done, the finished files belong to nobody and go too.
      await (listo ? rm(origen, { force: true }) : this.olvidar(id))
    } catch (causa) {
      // Shutdown comes first: the video is still wanted, so it queues again and gets its attempt
      // back, say from 2 to 1. With the database away nothing is written or deleted, and the stale
      // heartbeat lets `#tomar` pick the row up later.
      if (this.#cierre.signal.aborted) {
        await this.#anotar(id, `estado = 'en_fila', progreso = 0, intentos = intentos - 1`)
      } else if (borrado.signal.aborted) {
        await this.olvidar(id)
      } else if (!(causa instanceof BaseAusente)) {
        if (!(causa instanceof VideoRechazado)) contar(causa)
        const motivo = causa instanceof VideoRechazado ? causa.message : 'No se pudo procesar el video.'
        await this.#anotar(id, `estado = 'error', latido = now(), error = $2`, [motivo])
        await this.olvidar(id)
      }
    } finally {
      clearInterval(latido)
    }
  }

  /** False when the video has been deleted meanwhile. */
  async #anotar(id: string, cambio: string, valores: readonly unknown[] = []): Promise<boolean> {
    // `cambio` becomes part of the SQL itself, so it must be fixed text; data goes into `valores`,
    // numbered from $2 because $1 is the id.
    const filas = await this.#base.consultar(
      `update public.medios_videos set ${cambio} where id = $1 and estado = 'procesando' returning id`,
      [id, ...valores],
    )
    return filas.length > 0
  }

  /** Deletes what has had no row for a day: its restaurant is gone, or a server ended while it arrived. */
  async #barrer(): Promise<void> {
    await mkdir(this.#carpeta, { recursive: true, mode: 0o700 })
    // Folders are listed before rows, so a video whose row is added in between is not mistaken for
    // a leftover.
    const carpetas = await readdir(this.#carpeta)
    const filas = await this.#base.consultar<{ id: string }>('select id from public.medios_videos')
    const vigentes = new Set(filas.map(({ id }) => id))
    for (const id of carpetas) {
      if (vigentes.has(id)) continue
      const { mtimeMs } = await stat(this.carpetaDe(id))
      if (Date.now() - mtimeMs > UN_DIA_MS) await this.olvidar(id)
    }
  }
}

function contar(causa: unknown): void {
  // The next round makes up for it.
  if (!(causa instanceof BaseAusente)) console.error('Videos could not be converted:', causa)
}
