import type { ProveedorIntegracion } from '@/admin/integraciones/proveedoresIntegracion.ts'

export type Valor = string | boolean
export type Valores = Readonly<Record<string, Valor>>

export interface PistaDeLlave {
  readonly set?: boolean
  readonly last4?: string
}

/** What people may see of the restaurant's account with a service. */
export interface Integracion {
  readonly provider: string
  readonly enabled: boolean
  readonly config: Valores
  readonly secret_hint: Readonly<Record<string, PistaDeLlave>>
  readonly updated_at: string
  /** What keeps it from serving the guests. */
  readonly problema?: Problema | null
}

type Problema = 'llave_rechazada' | 'de_prueba'

export const PROBLEMAS: Readonly<Record<Problema, { readonly estado: string; readonly texto: string }>> = {
  llave_rechazada: {
    estado: 'No funciona',
    texto: 'El servicio ya no acepta esta cuenta. Revisa la llave y el saldo, y prueba la conexión.',
  },
  de_prueba: {
    estado: 'De prueba',
    texto:
      'Es una llave de prueba: solo tu equipo puede pagar con ella. Tus clientes no ven el pago con tarjeta.',
  },
}

export interface InformacionPlataforma {
  readonly plataforma: { readonly stripe_connect: boolean }
  /** The addresses to register with the services. */
  readonly webhooks: Readonly<Record<string, string>>
}

export const valorGuardado = (fila: Integracion | undefined, clave: string): Valor =>
  fila?.config[clave] ?? ''

export function estaConfigurada(
  { campos }: ProveedorIntegracion,
  fila: Integracion | undefined,
): fila is Integracion {
  if (!fila) return false
  return (
    Object.keys(fila.secret_hint).length > 0 ||
    campos.some(({ clave }) => Boolean(fila.config[clave])) ||
    // Linked by the platform, it needs nothing from the restaurant, which may switch it off and on again.
    Boolean(fila.config.account_id)
  )
}

/** Without these an account is not used, be it switched on or not. */
export function loQueFalta({ campos, llaves, necesita }: ProveedorIntegracion, fila: Integracion): string[] {
  if (fila.config.account_id) return []
  return [...campos, ...llaves]
    .filter(({ clave }) => necesita.includes(clave) && !fila.config[clave] && !fila.secret_hint[clave]?.set)
    .map(({ etiqueta }) => etiqueta)
}

/** What of the typed values and secrets is new, as the backend takes it; empty when there is nothing to save. */
export function cambiosPorGuardar(
  { campos }: ProveedorIntegracion,
  fila: Integracion | undefined,
  valores: Valores,
  llaves: Readonly<Record<string, string>>,
) {
  const config = campos.flatMap(({ clave }) => {
    const valor = valores[clave] ?? valorGuardado(fila, clave)
    return valor === valorGuardado(fila, clave) ? [] : [[clave, valor === '' ? null : valor] as const]
  })
  const secret = Object.entries(llaves).flatMap(([clave, llave]) =>
    llave.trim() ? [[clave, llave.trim()] as const] : [],
  )
  return {
    ...(config.length > 0 && { config: Object.fromEntries(config) }),
    ...(secret.length > 0 && { secret: Object.fromEntries(secret) }),
  }
}
