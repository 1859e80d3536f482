import { comoServicio } from './backend.ts'
import { cifrar, descifrar } from './cifrado.ts'
import { Rechazo } from './servir.ts'

/** A restaurant's own account with an outside service. */
export interface Integracion {
  readonly encendida: boolean
  readonly config: Readonly<Record<string, unknown>>
  /** The account's secrets in the clear: for the service alone, never for an answer or a log. */
  readonly llaves: Readonly<Record<string, string>>
  readonly problema?: Problema | null
  readonly problema_at?: string | null
}

/**
 * What keeps a saved account from serving the guests: its service refuses it, or it is for trials alone. It stands on the
 * integration until another key is saved or the service takes this one again.
 */
export type Problema = 'llave_rechazada' | 'de_prueba'

const LARGO_MAXIMO = 4_000
/** Only secrets of at least this length show their last four characters: of a shorter one they would be too much. */
const LARGO_CON_PISTA = 12

const lugarDe = (empresa: string, proveedor: string, nombre: string) => `${empresa}/${proveedor}/${nombre}`

/**
 * The restaurant's account with a service; null where it has none. An account that is switched off is for trying out
 * only.
 */
export async function leerIntegracion(empresa: string, proveedor: string): Promise<Integracion | null> {
  const { data, error } = await comoServicio()
    .from('company_integrations')
    .select('enabled, config, problema, problema_at, guardadas:company_integration_secrets (name, value)')
    .eq('company_id', empresa)
    .eq('provider', proveedor)
    .maybeSingle()
  if (error) throw error
  if (!data) return null
  const guardadas: readonly { readonly name: string; readonly value: string }[] = data.guardadas
  const cifradas = Object.fromEntries(guardadas.map(({ name, value }) => [name, value]))
  return {
    encendida: data.enabled,
    config: data.config,
    problema: data.problema,
    problema_at: data.problema_at,
    llaves: await abrirLlaves(empresa, proveedor, cifradas),
  }
}

/** Notes what is wrong with an account, or that nothing is. Whatever was being done goes on without. */
export async function anotarProblema(
  empresa: string,
  proveedor: string,
  problema: Problema | null,
): Promise<void> {
  const { error } = await comoServicio()
    .from('company_integrations')
    .update({ problema, problema_at: problema && new Date().toISOString() })
    .eq('company_id', empresa)
    .eq('provider', proveedor)
  if (error) console.error(error)
}

/** Keeps the note true to what the service has just said of the account's key. */
export async function anotarRespuesta(
  empresa: string,
  proveedor: string,
  { problema }: Pick<Integracion, 'problema'>,
  rechazada: boolean,
): Promise<void> {
  if ((problema === 'llave_rechazada') === rechazada) return
  await anotarProblema(empresa, proveedor, rechazada ? 'llave_rechazada' : null)
}

/** By these a service says that it does not know the key, or that its account may not be used any more. */
export const rechazaLaLlave = (estado: number): boolean => [401, 402, 403].includes(estado)

/** For whoever works at the restaurant: its own account does not open the service. */
export class LlaveRechazada extends Rechazo {}

/** Secrets as they are stored, in the clear. */
export async function abrirLlaves(
  empresa: string,
  proveedor: string,
  cifradas: Readonly<Record<string, string>>,
): Promise<Record<string, string>> {
  const llaves = Object.entries(cifradas).map(async ([nombre, valor]) => [
    nombre,
    await descifrar(valor, lugarDe(empresa, proveedor, nombre)),
  ])
  return Object.fromEntries(await Promise.all(llaves))
}

/** What changes of an integration. Whatever is not named stays, and null deletes. */
export interface CambiosDeIntegracion {
  readonly config?: Readonly<Record<string, string | boolean | null>>
  readonly llaves?: Readonly<Record<string, string | null>>
  readonly encendida?: boolean | undefined
}

/** Stores the changes, the secrets encrypted. Gives the row that people may see. */
export async function guardarIntegracion(
  empresa: string,
  proveedor: string,
  { config = {}, llaves = {}, encendida }: CambiosDeIntegracion,
): Promise<object> {
  const cifradas = Object.entries(llaves).map(async ([nombre, llave]) => {
    if (llave === null) return [nombre, null]
    if (llave.length > LARGO_MAXIMO) throw new Rechazo('Esa llave es demasiado larga')
    return [
      nombre,
      {
        valor: await cifrar(llave, lugarDe(empresa, proveedor, nombre)),
        pista: { set: true, ...(llave.length >= LARGO_CON_PISTA && { last4: llave.slice(-4) }) },
      },
    ]
  })
  const { data, error } = await comoServicio().rpc('guardar_integracion', {
    p_company: empresa,
    p_provider: proveedor,
    p_config: config,
    p_llaves: Object.fromEntries(await Promise.all(cifradas)),
    p_enabled: encendida ?? null,
  })
  if (error) throw error
  return data
}
