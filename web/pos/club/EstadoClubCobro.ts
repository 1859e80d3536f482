import { redondearParte } from '@/core/dinero/redondearParte.ts'
import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { EnCaja } from '@/ordering/club/EstadoClub.ts'

/** A customer as the loyalty club knows them. */
export interface ClienteClub {
  readonly customer_id: string | null
  /** False when a card code belongs to nobody. */
  readonly encontrado: boolean
  /** False while the restaurant's club is switched off. */
  readonly activo: boolean
  readonly miembro: boolean
  readonly nombre: string | null
  readonly telefono: string | null
  readonly codigo: string | null
  readonly nivel: string | null
  readonly saldo: number
  readonly pct_hoy: number | null
  readonly pct_base: number | null
  readonly puede_usar: boolean
  readonly minimo_uso: number | null
  readonly bono_bienvenida: number | null
  readonly bono_compra_min: number | null
  /** A member of the site has this number and has not proven it: the card does. */
  readonly pide_tarjeta?: boolean
  readonly en_caja?: EnCaja | null
  /** The site shows the code for the balance to those who have an account there. */
  readonly con_cuenta?: boolean
}

/** What the club adds to a charge. */
export interface EstadoClubCobro {
  readonly cliente: ClienteClub | null
  /** Balance that the customer allowed for this purchase. */
  readonly monto: number
  readonly autorizacion: string | null
  readonly inscribir: boolean
}

export const SIN_CLUB: EstadoClubCobro = { cliente: null, monto: 0, autorizacion: null, inscribir: false }

type PorcentajesClub = Pick<ClienteClub, 'pct_hoy' | 'pct_base'>

/** The cashback that this much paid for dishes earns today. The backend credits it as `club_abonar`. */
export function gananciaClub(cliente: PorcentajesClub, pagado: number): number {
  return redondearParte((Math.max(0, pagado) * porcentajeClub(cliente)) / 100)
}

export function porcentajeClub({ pct_hoy, pct_base }: PorcentajesClub): number {
  return pct_hoy ?? pct_base ?? 5
}

const TARJETA = /^(CL|QX)[-\s]?\d{4}[-\s]?\d{4}$/

/** What the club can look up: a card code or all digits of a mobile number; null while neither is complete. */
export function claveDeClub(dato: string): string | null {
  const texto = dato.trim().toUpperCase()
  if (TARJETA.test(texto)) return texto
  const digitos = telefonoDiezDigitos(texto)
  return esTelefono(digitos) ? digitos : null
}

/** Whether a card code is being typed, complete or not. */
export function empiezaComoTarjeta(dato: string): boolean {
  return /^(cl|qx)/i.test(dato.trim())
}
