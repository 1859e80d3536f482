import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { formatearTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { partirRenglones } from '@/printing/comanda/textoComanda.ts'
import { hayCentavos } from '@/ui/importe.ts'

/** Written out: dropped like other signs, "½" would make half a chicken a whole one. */
const FRACCIONES: Readonly<Record<string, string>> = { '¼': ' 1/4', '½': ' 1/2', '¾': ' 3/4' }

/** A text in the letters that every receipt printer has. */
export function textoImprimible(valor: unknown): string {
  return String(valor ?? '')
    .replace(/[¼½¾]/g, (fraccion) => FRACCIONES[fraccion] ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f¿¡]/g, '')
    .replace(/[^\x20-\x7e]+/g, ' ')
    .replace(/ +/g, ' ')
    .trim()
}

export const partirLineas = (texto: string, ancho: number): string[] =>
  partirRenglones(textoImprimible(texto), ancho)

/** Rounds amounts that are worked out for the paper only: the till's own rule would put some of them a cent higher. */
export function redondear(monto: number): number {
  return hayCentavos() ? Math.round(monto * 100) / 100 : Math.round(monto)
}

/** A tax rate as people read it: 8.25 of 0.0825. */
export const enPorciento = (tasa: number): number => Math.round(tasa * 100_000) / 1000

/** "$1,234.50". A printer knows no "€" or "₡": the currency's code stands for them. */
export function montoTicket(monto: number): string {
  const escrito = formatearMoneda(redondear(monto)).replace(/[^\x20-\x7e\s]+/, ` ${monedaEmpresa()} `)
  return textoImprimible(escrito)
}

/** "555 123 4567"; nothing for what is no number of ten digits, except in countries where they have fewer. */
export function telefonoTicket(telefono: string | null | undefined): string {
  if (largoTelefono() < 10) return textoImprimible(formatearTelefono(telefono))
  const digitos = telefonoDiezDigitos(telefono)
  return digitos.length === 10 ? digitos.replace(/^(...)(...)/, '$1 $2 ') : ''
}

const PERFIL = /(?:instagram|facebook|tiktok)\.com\/@?([^/?#]+)/i

/** "@lafonda", from a handle or the address of a profile. */
export function usuarioRed(perfil: string | null | undefined): string {
  const escrito = (perfil ?? '').trim()
  const usuario = PERFIL.exec(escrito)?.[1] ?? escrito
  return usuario && `@${usuario.replace(/^@/, '')}`
}

export function sitioImpreso(sitio: string): string {
  return sitio.replace(/^https?:\/\//i, '').replace(/\/$/, '')
}
