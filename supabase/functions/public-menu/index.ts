/*
 * Takes every request to this function and hands it to one action, chosen by the query's action
 * name and run for the company in the query. The three tables of actions are merged once at load,
 * and each request is turned into the Encargo that all handlers share.
 */
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { accionesDeCuenta } from './cuenta.ts'
import { accionesDePagos } from './pagos.ts'
import { accionesDePedidos } from './pedidos.ts'

/**
 * A Map finds only these names, while a plain object would also answer to inherited ones such as
 * 'constructor'. If two tables held the same name, the later one would win.
 */
const ACCIONES = new Map(Object.entries({ ...accionesDePedidos, ...accionesDePagos, ...accionesDeCuenta }))

/** Whatever the public asks of a restaurant's site. */
servir(async (peticion) => {
  const { searchParams: busqueda } = new URL(peticion.url)
  const accion = ACCIONES.get(busqueda.get('action') ?? '')
  const empresa = busqueda.get('company')
  if (!accion || !empresa) throw new Rechazo('No se reconoce la acción')
  const firma = peticion.headers.get('authorization')?.replace(/^Bearer /, '')
  // A body can be read only once, so a clone is tested for emptiness and the request itself is
  // left for leerCuerpo. Without a body the action gets an empty object.
  return accion({
    empresa,
    metodo: peticion.method,
    busqueda,
    cuerpo: (await peticion.clone().text()) === '' ? {} : await leerCuerpo(peticion),
    visitante: direccionDe(peticion),
    token: peticion.headers.get('x-cliente-token'),
    firma: firma && firma !== peticion.headers.get('apikey') ? firma : null,
    pagina: peticion.headers.get('origin'),
    navegador: peticion.headers.get('user-agent'),
  })
})
