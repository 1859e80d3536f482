/*
 * Answers the requests in which customers read or change their own data, as a table from action
 * name to handler. Handlers take the request's Encargo, pick values from its body or query and
 * pass them to a database function, mostly through comoCliente. Through hecho, that function's
 * answer is dropped and a bare ok returned. The unsubscribe link takes another path: its customer
 * comes from the link's own two values, and the database is called as the service.
 */
import { comoServicio } from '../_comun/backend.ts'
import { clienteDeBaja } from '../_comun/ligaDeBaja.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'
import { type Accion, comoCliente, type Encargo } from './Encargo.ts'

/** For what changes something and has nothing to tell. */
async function hecho(encargo: Encargo, funcion: string, argumentos: object): Promise<object> {
  await comoCliente(encargo, funcion, argumentos)
  return { ok: true }
}

/** What customers see and change of themselves. */
export const accionesDeCuenta: Readonly<Record<string, Accion>> = {
  me: (encargo) => comoCliente(encargo, 'cliente_ficha'),
  // Only a literal true counts as consent; a missing value or the text 'true' is stored as false.
  promos: (encargo) =>
    hecho(encargo, 'cliente_cambiar', { p_cambios: { acepta_promos: encargo.cuerpo.acepta === true } }),
  preferred_payment: (encargo) =>
    hecho(encargo, 'cliente_cambiar', {
      p_cambios: { preferred_payment: encargo.cuerpo.payment_method ?? null },
    }),
  verificar_telefono: (encargo) =>
    hecho(encargo, 'cliente_verificar_telefono', { p_token: String(encargo.cuerpo.token ?? '') }),
  address,
  coverage_miss: (encargo) => {
    // The coordinates must be numbers, so 0 is accepted while a missing value or '19.4' is
    // refused; address and total may be absent and go as null.
    const { lat, lng, address: direccion, total } = encargo.cuerpo
    if (typeof lat !== 'number' || typeof lng !== 'number') throw new Rechazo('Falta el lugar')
    return hecho(encargo, 'cliente_fuera_de_zona', {
      p_lat: lat,
      p_lng: lng,
      p_direccion: direccion ?? null,
      p_total: total ?? null,
    })
  },
  // The || also turns an empty form field into null, which ?? would let through as ''.
  club_unirme: (encargo) =>
    hecho(encargo, 'cliente_club_unirme', { p_cumple: encargo.cuerpo.cumple || null }),
  club_cumple: (encargo) =>
    hecho(encargo, 'cliente_club_cumple', { p_cumple: encargo.cuerpo.cumple || null }),
  club_codigo: (encargo) => comoCliente(encargo, 'cliente_club_codigo'),
  baja,
}

async function address(encargo: Encargo): Promise<object> {
  const { metodo, cuerpo, busqueda } = encargo
  const id = busqueda.get('id')
  // Refuses a POST that has an id and any other method that lacks one. What remains is a POST with
  // p_id null, or another method naming an existing address; of these, DELETE sends null in place
  // of the address.
  if ((metodo === 'POST') === (id !== null)) throw new Rechazo('No se reconoce la dirección')
  return comoCliente(encargo, 'cliente_direccion', {
    p_id: id,
    p_direccion: metodo === 'DELETE' ? null : cuerpo,
  })
}

/** The link in a promotion: whoever opens it gets no more of them. */
async function baja({ empresa, cuerpo }: Encargo): Promise<object> {
  const cliente = await clienteDeBaja(cuerpo.c, cuerpo.t)
  const nombre =
    cliente &&
    (await respuestaDe<string | null>(
      comoServicio().rpc('cliente_baja', { p_company: empresa, p_customer: cliente }),
    ))
  // Covers both a link that yields no customer and a database call that returns no name, so the
  // two get the same answer.
  if (!nombre) throw new Rechazo('La liga no es válida.')
  return { nombre }
}
