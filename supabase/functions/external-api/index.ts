/*
 * Answers one call from another system of the restaurant. The action in the address picks a
 * database function, the key in the header is tested for that restaurant and scope, and only then
 * does the function run. It runs for the company that the key test returned, not for the one named
 * in the request.
 */
import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

/** What serves each scope of a key. */
const ALCANCES = new Map([
  ['orders', 'api_pedido'],
  ['customers', 'api_cliente'],
  ['points', 'api_puntos'],
  ['dashboard', 'api_ventas'],
  ['query', 'api_menu'],
])

const llaveInvalida = new Rechazo('La llave no es válida para este restaurante', { estado: 401 })

/**
 * The keys are the answers that api_probar_llave gives in abre.
 */
const RECHAZOS: Readonly<Record<string, Rechazo>> = {
  no: llaveInvalida,
  alcance: new Rechazo('La llave no tiene permiso para esto', { estado: 403 }),
  espera: new Rechazo('Demasiados intentos con una llave equivocada. Espera 10 minutos.', { estado: 429 }),
}

// Serves the restaurant's other systems, which send its key.
servir(async (peticion) => {
  const { searchParams } = new URL(peticion.url)
  const alcance = searchParams.get('action') ?? ''
  const funcion = ALCANCES.get(alcance)
  if (!funcion) throw new Rechazo('No se reconoce la acción')
  const datos = await leerCuerpo(peticion)
  const backend = comoServicio()
  const { abre, empresa } = await respuestaDe<{ readonly abre: string; readonly empresa?: string }>(
    backend.rpc('api_probar_llave', {
      p_slug: searchParams.get('company') ?? '',
      p_llave: peticion.headers.get('x-api-key') ?? '',
      p_alcance: alcance,
      p_direccion: direccionDe(peticion),
    }),
  )
  // A si without a company is refused too; like any answer that RECHAZOS does not list, it ends as
  // llaveInvalida.
  if (abre !== 'si' || !empresa) throw RECHAZOS[abre] ?? llaveInvalida
  return respuestaDe<object>(backend.rpc(funcion, { p_company: empresa, p_datos: datos }))
})
