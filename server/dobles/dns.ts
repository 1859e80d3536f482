import { Hono } from 'hono'
import { paginaDeRegistros } from './paginaDeRegistros.ts'

/** Where the server itself stands in for the domain name system. */
export const CAMINO_DE_DNS = '/dobles/dns'

export const TIPOS_DNS = { A: 1, NS: 2, CNAME: 5, TXT: 16, AAAA: 28 } as const
type Tipo = keyof typeof TIPOS_DNS

export interface Registro {
  readonly nombre: string
  readonly tipo: Tipo
  readonly valor: string
}

/** An address that is nobody's: the platform's own names lead there. */
const DIRECCION = '203.0.113.10'
const SIN_TAL_NOMBRE = 3
const MAXIMO = 500

/**
 * Stands in for the domain name system, in the JSON that DNS over HTTPS is spoken in, and for the panel of a domain's
 * provider: whoever tries the demo writes the records at `/panel/<domain>`. It forgets them when the server ends.
 */
export function crearDobleDeDns(plataforma = 'localhost'): Hono {
  const registros: Registro[] = []

  function buscar(nombre: string, tipo: string, pasos = 5): readonly Registro[] {
    const suyos = registros.filter((uno) => uno.nombre === nombre)
    const pedidos = suyos.filter((uno) => uno.tipo === tipo)
    if (pedidos.length > 0) return pedidos
    if (tipo === 'A' && nombre.endsWith(`.${plataforma}`)) return [{ nombre, tipo, valor: DIRECCION }]
    const alias = suyos.find((uno) => uno.tipo === 'CNAME')
    return alias && pasos > 0 ? [alias, ...buscar(alias.valor, tipo, pasos - 1)] : []
  }

  const app = new Hono()
  app.get('/', (c) => {
    const nombre = (c.req.query('name') ?? '').toLowerCase()
    const hallados = buscar(nombre, c.req.query('type') ?? 'A')
    return c.json({
      Status: hallados.length > 0 ? 0 : SIN_TAL_NOMBRE,
      Answer: hallados.map((uno) => ({
        name: uno.nombre,
        type: TIPOS_DNS[uno.tipo],
        TTL: 60,
        data: uno.tipo === 'TXT' ? JSON.stringify(uno.valor) : uno.valor,
      })),
    })
  })

  app.get('/panel/:dominio', (c) => {
    const dominio = c.req.param('dominio').toLowerCase()
    const suyos = registros.filter(({ nombre }) => nombre === dominio || nombre.endsWith(`.${dominio}`))
    return c.html(paginaDeRegistros(dominio, suyos))
  })

  app.post('/panel/:dominio', async (c) => {
    const dominio = c.req.param('dominio').toLowerCase()
    const { tipo, nombre, valor, borrar } = await c.req.parseBody<Record<string, string>>()
    const escrito = (nombre ?? '').trim().toLowerCase()
    const completo = !escrito || escrito === '@' ? dominio : `${escrito}.${dominio}`
    const nuevo = { nombre: completo, tipo: tipo as Tipo, valor: (valor ?? '').trim() }
    if (!Object.hasOwn(TIPOS_DNS, nuevo.tipo) || !nuevo.valor) return c.text('Falta el tipo o el valor', 400)
    const lugar = registros.findIndex(
      (uno) => uno.nombre === nuevo.nombre && uno.tipo === nuevo.tipo && uno.valor === nuevo.valor,
    )
    if (lugar >= 0) registros.splice(lugar, 1)
    if (!borrar) registros.push(nuevo)
    if (registros.length > MAXIMO) registros.shift()
    return c.redirect(c.req.path, 303)
  })
  return app
}
