/*
 * Exchanges a kitchen code for a session. The database tests the code first; only an accepted one
 * leads to a new account, a magic link for it, the registration of that account with the branch,
 * and the use of the link. The order matters: registration needs the user id that comes with the
 * link, and a failure there throws before any session is opened.
 */
import { comoServicio } from '../_comun/backend.ts'
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

const codigoInvalido = new Rechazo('Código de cocina inválido', { estado: 401, codigo: 'codigo_invalido' })

const RECHAZOS: Readonly<Record<string, Rechazo>> = {
  no: codigoInvalido,
  sucursal: new Rechazo('Sucursal no válida', { estado: 403, codigo: 'sucursal_invalida' }),
  espera: new Rechazo('Demasiados intentos con el código. Espera una hora.', { estado: 429 }),
  manana: new Rechazo(
    'Hoy se probaron demasiados códigos. Guarda un código nuevo en Integraciones, o intenta mañana.',
    { estado: 429 },
  ),
}

const esUuid = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(valor)

// Signs a kitchen's tablet in to an account of its own, by the code that the administration gave out.
servir(async (peticion) => {
  const { company, branch, codigo } = await leerCuerpo(peticion)
  // Malformed ids get the same answer as a wrong code and never reach the database.
  if (!esUuid(company) || !esUuid(branch) || typeof codigo !== 'string') throw codigoInvalido
  const direccion = direccionDe(peticion)
  const backend = comoServicio()
  const { data: prueba, error } = await backend.rpc('cocina_probar_codigo', {
    p_company: company,
    p_branch: branch,
    p_codigo: codigo,
    p_direccion: direccion,
  })
  if (error) throw error
  const { abre } = prueba as { abre: string }
  // An answer that RECHAZOS does not list is refused as a wrong code, so only si goes on.
  if (abre !== 'si') throw RECHAZOS[abre] ?? codigoInvalido

  // The address is random, so that nobody can sign up under it first.
  const email = `cocina-${crypto.randomUUID()}@pantallas.invalid`
  // The address counts as confirmed from the start, since no mail can arrive under .invalid.
  const { error: sinCuenta } = await backend.auth.admin.createUser({ email, email_confirm: true })
  if (sinCuenta) throw sinCuenta
  // The link is used here and never sent.
  const { data: enlace, error: sinEnlace } = await backend.auth.admin.generateLink({
    type: 'magiclink',
    email,
  })
  if (sinEnlace) throw sinEnlace
  const { error: sinRegistro } = await backend.rpc('cocina_registrar_pantalla', {
    p_user: enlace.user.id,
    p_branch: branch,
    p_direccion: direccion,
  })
  if (sinRegistro) throw sinRegistro
  const { data: entrada, error: sinEntrada } = await backend.auth.verifyOtp({
    token_hash: enlace.properties.hashed_token,
    type: 'magiclink',
  })
  // A missing session is a failure even where no error came with it.
  if (sinEntrada || !entrada.session) throw sinEntrada ?? new Error('The link opened no session')
  const { access_token, refresh_token } = entrada.session
  return { access_token, refresh_token }
})
