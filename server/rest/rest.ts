import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { RolDeBase } from '../identidad.ts'
import type { Plataforma } from '../plataforma.ts'
import type { Catalogo } from './catalogo/catalogo.ts'
import { LectorDeCatalogo } from './catalogo/lector.ts'
import { leerConsulta } from './consulta/consulta.ts'
import { ErrorRest, responderError } from './errores.ts'
import { leerCuerpo, leerPreferencias, leerRango } from './peticion.ts'
import { type Peticion, type Plan, planearEscritura, planearLectura, planearLlamada } from './planes.ts'
import { exigir } from './respuesta.ts'
import type { Resultado } from './sentencias/sentencia.ts'

const bytesPorCuerpo = 10 * 1024 * 1024

type Planear = (catalogo: Catalogo, peticion: Peticion) => Plan

/** Tables and functions over HTTP: each request becomes one statement, run with the caller's rights. */
export function crearRest({ base, verificador }: Plataforma): Hono {
  const lector = new LectorDeCatalogo(base)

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
      const peticion = await leerPeticion(c, con === planearLlamada)
      const plan = await planear(peticion, con)
      return await base.comoPersona(identidad, async (tx) => {
        if (plan.soloLectura) await tx.ejecutar('set transaction read only')
        const [resultado] = await tx.consultar<Resultado>(plan.sentencia.texto, plan.sentencia.valores)
        if (!resultado) throw new Error('a statement gave no row')
        exigir(resultado, peticion.preferencias)
        return plan.responder(resultado)
      })
    } catch (causa) {
      const { estado, cuerpo } = responderError(causa, rol)
      return Response.json(cuerpo, { status: estado })
    }
  }

  const app = new Hono()
  app.use(
    bodyLimit({
      maxSize: bytesPorCuerpo,
      onError: () => rechazo(413, 'PGRST102', 'Request body too large'),
    }),
  )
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

async function leerPeticion(c: Context, esLlamada: boolean): Promise<Peticion> {
  const { method: metodo, headers: cabeceras } = c.req.raw
  const preferencias = leerPreferencias(cabeceras)
  const conCuerpo = metodo === 'POST' || metodo === 'PATCH'
  const consulta = leerConsulta(new URL(c.req.url).searchParams, esLlamada && !conCuerpo)
  const rango = conCuerpo ? null : leerRango(cabeceras)
  const { lectura } = consulta
  return {
    metodo,
    nombre: c.req.param('nombre') ?? '',
    consulta:
      rango && lectura.limite === null ? { ...consulta, lectura: { ...lectura, ...rango } } : consulta,
    preferencias,
    // A function without arguments may be called without a body.
    cuerpo: conCuerpo ? leerCuerpo((await c.req.text()) || (esLlamada ? '{}' : '')) : null,
  }
}
