import { randomBytes, randomUUID } from 'node:crypto'
import { mkdir, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Context, Hono } from 'hono'
import { cuentaPara } from '../auth/peticion.ts'
import { BaseAusente, ErrorDeBase } from '../database/errores.ts'
import { cabenArchivos, mientrasQuepa } from '../disco.ts'
import { ErrorDeIdentidad } from '../identidad.ts'
import type { Plataforma } from '../plataforma.ts'
import { entregar } from '../storage/entrega.ts'
import { formatoDeVideo } from './formatoDeVideo.ts'
import { TallerDeVideos } from './TallerDeVideos.ts'

const BYTES_DE_VIDEO = 95 * 1024 ** 2
/** Nothing else from outside ever becomes a path. */
const ARCHIVO_PUBLICO = /^[0-9a-f-]{36}\/[a-z0-9]{10,40}\/(?:1080\.mp4|720\.mp4|poster\.jpg)$/
const VIDEOS_POR_DIA = 40
const VIDEOS_GUARDADOS = 60
/** A day: what nobody can use up for a new restaurant, and what all of them have together beyond that. */
const VIDEOS_DE_NUEVA = 3
const VIDEOS_DE_NUEVAS = 300

class Rechazo extends Error {
  readonly estado: 401 | 403 | 404 | 413 | 415 | 429 | 507
  constructor(estado: Rechazo['estado'], mensaje: string) {
    super(mensaje)
    this.estado = estado
  }
}
const muyPesado = () =>
  new Rechazo(413, 'El video pesa más de 95 MB. Recórtalo o compártelo en menor calidad.')
const sinEspacio = () => new Rechazo(507, 'El servidor ya no tiene espacio para más videos.')
const noEsta = () => new Rechazo(404, 'Ese video ya no existe.')

interface Fila {
  readonly id: string
  readonly nombre: string
  readonly estado: string
  readonly progreso: number
  readonly clave: string
  readonly duracion: number | null
  readonly error: string | null
  readonly pesos: Readonly<Record<string, number>>
  readonly bytes_original: number | null
}

const COLUMNAS = 'id, nombre, estado, progreso, clave, duracion::float8, error, pesos, bytes_original::float8'

export interface Medios {
  /** For the people who run a restaurant's site. */
  readonly servicio: Hono
  /** For everybody who looks at it. */
  readonly archivos: Hono
  cerrar(): Promise<void>
}

/** The videos behind the sections of restaurants' sites. Null for a project that has no place for them. */
export async function abrirMedios(plataforma: Plataforma): Promise<Medios | null> {
  const { base, ajustes } = plataforma
  const [lugar] = await base.consultar<{ existe: boolean }>(
    `select to_regclass('public.medios_videos') is not null as existe`,
  )
  if (!lugar?.existe) return null
  const taller = new TallerDeVideos(base, join(ajustes.carpetaDatos, 'medios'))

  const servicio = new Hono()
  servicio.onError(responder)
  servicio.get('/videos', async (c) => {
    const filas = await base.consultar<Fila>(
      `select ${COLUMNAS} from public.medios_videos where company_id = $1 order by created_at desc, id`,
      [await empresaDe(plataforma, c)],
    )
    return c.json(filas.map(registroDe))
  })
  servicio.use('/videos', async (c, seguir) => {
    await seguir()
    if (c.error) await vaciar(c.req.raw)
  })
  servicio.post('/videos', async (c) => {
    const empresa = await empresaDe(plataforma, c)
    if (Number(c.req.header('content-length')) > BYTES_DE_VIDEO) throw muyPesado()
    if (!(await cabenArchivos(ajustes.carpetaDatos))) throw sinEspacio()
    await exigirLugar(plataforma, empresa, 0)
    const id = randomUUID()
    try {
      const bytes = await recibir(c.req.raw, taller, id)
      if (!(await formatoDeVideo(taller.originalDe(id)))) {
        throw new Rechazo(415, 'Ese archivo no es un video. Usa MP4, MOV o WebM.')
      }
      await exigirLugar(plataforma, empresa, 1)
      const inicio = Number(c.req.query('inicio'))
      const [fila] = await base.consultar<Fila>(
        `insert into public.medios_videos (id, company_id, nombre, clave, inicio, bytes_original)
         values ($1, $2, $3, $4, $5, $6) returning ${COLUMNAS}`,
        [
          id,
          empresa,
          Array.from(c.req.query('nombre')?.replaceAll('\0', '') || 'Video')
            .slice(0, 80)
            .join(''),
          randomBytes(16).toString('hex'),
          inicio > 0 && inicio < 86_400 ? inicio : 0,
          bytes,
        ],
      )
      taller.despertar()
      return c.json(fila && registroDe(fila))
    } catch (causa) {
      await taller.olvidar(id)
      throw causa
    }
  })
  servicio.get('/videos/:id', async (c) => {
    const [fila] = await base.consultar<Fila>(
      `select ${COLUMNAS} from public.medios_videos where company_id = $1 and id::text = $2`,
      [await empresaDe(plataforma, c), c.req.param('id')],
    )
    if (!fila) throw noEsta()
    return c.json(registroDe(fila))
  })
  servicio.delete('/videos/:id', async (c) => {
    const [fila] = await base.consultar<{ id: string }>(
      'delete from public.medios_videos where company_id = $1 and id::text = $2 returning id',
      [await empresaDe(plataforma, c), c.req.param('id')],
    )
    if (!fila) throw noEsta()
    await taller.olvidar(fila.id)
    return c.json({})
  })

  const archivos = new Hono()
  archivos.get('/:id/:clave/:parte', async (c) => {
    const { id, clave, parte } = c.req.param()
    if (!ARCHIVO_PUBLICO.test(`${id}/${clave}/${parte}`)) return c.text('Not found', 404)
    const ruta = join(taller.carpetaDe(id), clave, parte)
    const datos = await stat(ruta).catch(() => null)
    if (!datos) return c.text('Not found', 404)
    return entregar(c.req.raw, { ruta, tamano: datos.size }, `"${clave}"`, {
      'content-type': parte.endsWith('.jpg') ? 'image/jpeg' : 'video/mp4',
      'cache-control': 'public, max-age=31536000, immutable',
      'x-content-type-options': 'nosniff',
    })
  })
  return { servicio, archivos, cerrar: () => taller.cerrar() }
}

/** The restaurant whose site the caller runs. */
async function empresaDe({ base, verificador }: Plataforma, c: Context): Promise<string> {
  const identidad = await verificador.identidad(c.req.raw)
  const [quien] = await base.comoPersona({ ...identidad, quien: cuentaPara(c, identidad) }, (tx) =>
    tx.consultar<{ empresa: string | null; administra: boolean }>(
      `select privado.empresa() as empresa, privado.tiene_rol('admin', 'co_admin') as administra`,
    ),
  )
  if (!quien?.empresa || !quien.administra) {
    throw new Rechazo(403, 'Solo la administración del restaurante puede cambiar su sitio.')
  }
  return quien.empresa
}

/** Refuses one video more where there is no room for it. It counts (`cuantos`) once it has proven to be a video. */
async function exigirLugar({ base }: Plataforma, empresa: string, cuantos: 0 | 1): Promise<void> {
  const [cuenta] = await base.consultar<{ vigente: boolean; hoy: boolean; nueva: boolean; cabe: boolean }>(
    `select exists (select from public.companies c where c.id = $1::uuid and c.status <> 'cancelled') as vigente,
       privado.contar_intento('videos de ' || $1::text, $2, interval '1 day', $6) as hoy,
       privado.cabe_de_nueva('videos', $1::uuid, $4, $5, $6) as nueva,
       (select count(*) < $3 from public.medios_videos where company_id = $1::uuid) as cabe`,
    [
      empresa,
      VIDEOS_POR_DIA - 1 + cuantos,
      VIDEOS_GUARDADOS,
      VIDEOS_DE_NUEVA - 1 + cuantos,
      VIDEOS_DE_NUEVAS - 1 + cuantos,
      cuantos,
    ],
  )
  if (!cuenta?.vigente) throw new Rechazo(403, 'Tu restaurante ya no está activo en Tavrix.')
  if (!cuenta.hoy) throw new Rechazo(429, 'Ya subiste muchos videos hoy. Intenta de nuevo mañana.')
  if (!cuenta.nueva) {
    throw new Rechazo(429, 'Tu restaurante es nuevo y por hoy ya no puede subir más videos. Sigue mañana.')
  }
  if (!cuenta.cabe) throw new Rechazo(429, `Ya tienes ${VIDEOS_GUARDADOS} videos. Borra los que no uses.`)
}

/** Takes in what is still coming of a refused video: cut off while it sends, a browser never reads why. */
async function vaciar({ body, bodyUsed }: Request): Promise<void> {
  if (!body || bodyUsed) return
  let bytes = 0
  for await (const trozo of body) {
    bytes += trozo.length
    if (bytes > 2 * BYTES_DE_VIDEO) return
  }
}

async function recibir({ body }: Request, taller: TallerDeVideos, id: string): Promise<number> {
  let bytes = 0
  const carpeta = taller.carpetaDe(id)
  await mkdir(carpeta, { recursive: true, mode: 0o700 })
  async function* medido() {
    for await (const trozo of body ? mientrasQuepa(body, carpeta, { lleno: sinEspacio }) : []) {
      bytes += trozo.length
      if (bytes > BYTES_DE_VIDEO) throw muyPesado()
      yield trozo
    }
  }
  await writeFile(taller.originalDe(id), medido(), { flag: 'wx', mode: 0o600 })
  return bytes
}

function registroDe({ clave, duracion, error, bytes_original, ...fila }: Fila) {
  const carpeta = `/medios/${fila.id}/${clave}`
  return {
    ...fila,
    ...(fila.estado === 'listo' && { url: `${carpeta}/1080.mp4`, poster: `${carpeta}/poster.jpg` }),
    ...(duracion !== null && { duracion }),
    ...(error !== null && { error }),
    ...(bytes_original !== null && { bytes_original }),
  }
}

/** People read `error`. */
function responder(causa: Error, c: Context): Response {
  if (causa instanceof Rechazo) return c.json({ error: causa.message }, causa.estado)
  if (causa instanceof ErrorDeIdentidad || (causa instanceof ErrorDeBase && causa.code === 'PT401')) {
    return c.json({ error: 'Tu sesión expiró. Vuelve a entrar.' }, 401)
  }
  if (causa instanceof BaseAusente) {
    return c.json({ error: 'El servidor no responde por ahora. Intenta de nuevo.' }, 503)
  }
  throw causa
}
