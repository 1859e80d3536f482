import type { CambiosDeIntegracion } from './integraciones.ts'
import { Rechazo } from './servir.ts'

interface Proveedor {
  readonly campos: Readonly<Record<string, 'texto' | 'interruptor'>>
  readonly llaves: readonly string[]
}

/**
 * What restaurants set of each outside service. Nothing else is taken from them: with another account in Stripe's
 * `account_id`, which the platform links, somebody else's money would arrive there.
 */
export const PROVEEDORES = {
  stripe: { campos: {}, llaves: ['secret_key', 'webhook_secret'] },
  mercadopago: { campos: {}, llaves: ['access_token'] },
  resend: { campos: { email_from: 'texto', from_name: 'texto', reply_to: 'texto' }, llaves: ['api_key'] },
  labsmobile: {
    campos: { username: 'texto', sender: 'texto', verify_signup: 'interruptor' },
    llaves: ['token'],
  },
  messagebird: { campos: { originator: 'texto', verify_signup: 'interruptor' }, llaves: ['access_key'] },
  meta_pixel: { campos: { pixel_id: 'texto' }, llaves: [] },
  meta_capi: { campos: { pixel_id: 'texto', test_event_code: 'texto' }, llaves: ['access_token'] },
  google_places: { campos: { place_id: 'texto', review_url: 'texto' }, llaves: [] },
} as const satisfies Readonly<Record<string, Proveedor>>
export type IdProveedor = keyof typeof PROVEEDORES

/** Some of these texts go to every visitor of the restaurant's site. */
const LARGO_MAXIMO = 500

export function leerProveedor(id: unknown): IdProveedor {
  if (typeof id === 'string' && Object.hasOwn(PROVEEDORES, id)) return id as IdProveedor
  throw new Rechazo('No se conoce esa integración')
}

/** The changes that a request asks for; refused as a whole when one of them is not for the restaurant to make. */
export function leerCambios(
  id: IdProveedor,
  { config, secret, enabled }: Readonly<Record<string, unknown>>,
): CambiosDeIntegracion {
  const { campos, llaves }: Proveedor = PROVEEDORES[id]
  return {
    config: Object.fromEntries(
      Object.entries(config ?? {}).map(([clave, valor]) => {
        if (!Object.hasOwn(campos, clave)) throw rehusar(clave)
        if (valor === null || (campos[clave] === 'interruptor' && typeof valor === 'boolean')) {
          return [clave, valor]
        }
        if (campos[clave] !== 'texto' || typeof valor !== 'string') throw rehusar(clave)
        if (valor.length > LARGO_MAXIMO) throw new Rechazo('Ese texto es demasiado largo')
        return [clave, valor.trim() || null]
      }),
    ),
    llaves: Object.fromEntries(
      Object.entries(secret ?? {}).flatMap(([clave, valor]) => {
        if (!llaves.includes(clave) || (valor !== null && typeof valor !== 'string')) throw rehusar(clave)
        // A field left empty keeps the key that is stored; only null deletes it.
        return valor?.trim() === '' ? [] : [[clave, valor?.trim() ?? null]]
      }),
    ),
    encendida: typeof enabled === 'boolean' ? enabled : undefined,
  }
}

const rehusar = (clave: string) => new Rechazo(`Aquí no se puede cambiar "${clave.slice(0, 40)}"`)
