import { setTimeout as pausa } from 'node:timers/promises'
import type { HttpBindings } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import { cuentaPara, direccionDe, sinDireccionPropia } from '../auth/peticion.ts'
import { Cupos } from '../cupos/cupos.ts'
import type { RolDeBase } from '../identidad.ts'
import { leerBytes } from '../leerBytes.ts'
import type { Plataforma } from '../plataforma.ts'
import type { Catalogo } from './catalogo/catalogo.ts'
import { LectorDeCatalogo } from './catalogo/lector.ts'
import { leerConsulta } from './consulta/consulta.ts'
import { exigirMesura } from './consulta/mesura.ts'
import { EnvioDeHoy } from './envioDeHoy.ts'
import { ErrorRest, responderError } from './errores.ts'
import { type Cuerpo, leerCuerpo, leerPreferencias, leerRango } from './peticion.ts'
import { type Peticion, type Plan, planearEscritura, planearLectura, planearLlamada } from './planes.ts'
import { enviar, exigir } from './respuesta.ts'
import type { Resultado } from './sentencias/sentencia.ts'

/**
 * The largest bodies, by role: reading one holds up everybody else. Visitors write down that they came, and the staff's
 * largest lists and documents have some 100 KB.
 */
const cuerpos: Readonly<Record<RolDeBase, { readonly bytes: number; readonly piezas: number }>> = {
  anon: { bytes: 100_000, piezas: 5_000 },
  authenticated: { bytes: 2_000_000, piezas: 30_000 },
  service_role: { bytes: 10_000_000, piezas: 500_000 },
}
/** A longer body takes a moment to read. */
const cuerpoLargo = 20_000
/** After a long body no other is read for this many times the time that it took. */
const descansos = 3
/** The longest answers, by role: the largest menu of a public page, and the reports of a year. */
const largosMaximos: Readonly<Record<RolDeBase, number>> = {
  anon: 20_000_000,
  authenticated: 60_000_000,
  service_role: 200_000_000,
}

type Planear = (catalogo: Catalogo, peticion: Peticion) => Plan

/** Tables and functions over HTTP: each request becomes one statement, run with the caller's rights. */
export function crearRest({ base, verificador, sinLeer, ajustes: { carpetaDatos } }: Plataforma): Hono {
  const lector = new LectorDeCatalogo(base)
  const envios = new EnvioDeHoy(base, carpetaDatos)
  const lectura = new Cupos(1, { todos: 1 })

  /**
   * Reads a body. Long ones are read one at a time, first that of whoever has sent least. What others ask for is done in between: a till's
   * read takes several steps, and would wait for a body at each of them if the next one followed at once.
   */
  async function leerEnTurno(texto: string, quien: string, rol: RolDeBase): Promise<Cuerpo> {
    const { piezas } = cuerpos[rol]
    if (texto.length < cuerpoLargo) return leerCuerpo(texto, piezas)
    return lectura.conLugar({ grupo: 'todos', quien }, async () => {
      const inicio = performance.now()
      try {
        return leerCuerpo(texto, piezas)
      } finally {
        await pausa(descansos * (performance.now() - inicio))
      }
    })
  }

  async function planear(peticion: Peticion, con: Planear): Promise<Plan> {
    const catalogo = await lector.leer()
    try {
      return con(catalogo, peticion)
    } catch (causa) {
      // The name may be newer than the catalogue.
      const nuevo = causa instanceof ErrorRest && (await lector.leerSiCambio(catalogo))
      if (nuevo) return con(nuevo, peticion)
      throw causa
    }
  }

  async function atender(c: Context, con: Planear): Promise<Response> {
    let rol: RolDeBase | null = null
    try {
      const identidad = await verificador.identidad(c.req.raw)
      rol = identidad.rol
      const direccion = direccionDe(c)
      const persona = cuentaPara(c, identidad)
      const quien = persona ?? rol
      const { outgoing: salida } = c.env as HttpBindings
      const esLlamada = con === planearLlamada
      const pedida = leerPeticion(c, esLlamada, rol)
      exigirMesura(pedida.consulta.lectura, rol)
      let cuerpo: Cuerpo | null = null
      if (traeCuerpo(c.req.raw)) {
        const largo = largoDe(c.req.raw, cuerpos[rol].bytes)
        // Held for the caller while it arrives, waits for its turn and for the database, together with everybody else's.
        sinLeer.anotar(salida, quien, largo)
        if (sinLeer.debeLeer(quien)) throw demasiadoEnEspera()
        const texto = await leerTexto(c.req.raw, largo)
        if (!(await envios.admite(identidad, texto.length))) {
          throw new ErrorRest(429, 'PGRST130', 'Too much was sent today')
        }
        // A function without arguments may be called without a body.
        cuerpo = await leerEnTurno(texto || (esLlamada ? '{}' : ''), quien, rol)
      }
      const peticion = { ...pedida, cuerpo }
      const plan = await planear(peticion, con)
      // The project limits visits by address, which must not be the caller's word.
      const cabeceras = { ...sinDireccionPropia(identidad.cabeceras), 'x-forwarded-for': direccion ?? '' }
      const llamador = { ...identidad, cabeceras, quien: persona }
      const contestacion = await base.comoPersona(llamador, async (tx) => {
        // Checked when the request's turn has come: a hundred may have arrived at once.
        if (sinLeer.debeLeer(quien)) throw demasiadoEnEspera()
        // The settings and the statement go out at once, in this order.
        const ajustada = plan.ajustes ? tx.ejecutar(plan.ajustes) : null
        const [[resultado]] = await Promise.all([
          tx.consultar<Resultado>(plan.sentencia.texto, plan.sentencia.valores),
          ajustada,
        ])
        if (!resultado) throw new Error('a statement gave no row')
        exigir(resultado, peticion.preferencias)
        return plan.responder(resultado)
      })
      sinLeer.anotar(salida, quien, contestacion.texto?.length ?? 0)
      return await enviar(contestacion, c.req.raw)
    } catch (causa) {
      const { estado, cuerpo } = responderError(causa, rol)
      return Response.json(cuerpo, { status: estado })
    }
  }

  const app = new Hono()
  app.on(['GET', 'POST'], '/rpc/:nombre', (c) => atender(c, planearLlamada))
  app.get('/:nombre', (c) => atender(c, planearLectura))
  app.on(['POST', 'PATCH', 'DELETE'], '/:nombre', (c) => atender(c, planearEscritura))
  app.all('/rpc/:nombre', (c) => rechazo(405, 'PGRST101', `Cannot use the ${c.req.method} method on RPC`))
  app.all('/:nombre', (c) => rechazo(405, 'PGRST117', `Unsupported HTTP method: ${c.req.method}`))
  app.all('*', () => rechazo(404, 'PGRST125', 'Invalid path specified in request URL'))
  return app
}

const rechazo = (estado: number, code: string, message: string): Response =>
  Response.json({ code, message, details: null, hint: null }, { status: estado })

const traeCuerpo = ({ method }: Request): boolean => method === 'POST' || method === 'PATCH'

function leerPeticion(c: Context, esLlamada: boolean, rol: RolDeBase): Omit<Peticion, 'cuerpo'> {
  const { method: metodo, headers: cabeceras } = c.req.raw
  const preferencias = leerPreferencias(cabeceras)
  const conCuerpo = traeCuerpo(c.req.raw)
  const consulta = leerConsulta(new URL(c.req.url).searchParams, esLlamada && !conCuerpo)
  const rango = conCuerpo ? null : leerRango(cabeceras)
  const { lectura } = consulta
  return {
    metodo,
    nombre: c.req.param('nombre') ?? '',
    consulta:
      rango && lectura.limite === null ? { ...consulta, lectura: { ...lectura, ...rango } } : consulta,
    preferencias,
    largoMaximo: largosMaximos[rol],
  }
}

const demasiadoEnEspera = () => new ErrorRest(429, 'PGRST130', 'Too many answers wait to be read')
const demasiadoLargo = () => new ErrorRest(413, 'PGRST102', 'Request body too large')

/** What the body may come to. */
function largoDe({ headers }: Request, maximo: number): number {
  const anunciado = Number(headers.get('content-length') ?? maximo)
  if (anunciado <= maximo) return anunciado
  throw demasiadoLargo()
}

async function leerTexto(peticion: Request, maximo: number): Promise<string> {
  if (peticion.headers.has('content-length')) return peticion.text()
  const bytes = await leerBytes(peticion, maximo)
  if (bytes === null) throw demasiadoLargo()
  return bytes.toString()
}
