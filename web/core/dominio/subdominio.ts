import { slugTexto } from '@/core/texto/slugTexto.ts'

/** Names that no restaurant may take: they are, or could be taken for, an address of the platform itself. */
export const SUBDOMINIOS_RESERVADOS: ReadonlySet<string> = new Set(
  `www www1 www2 app apps api admin administrador administracion plataforma platform tavrix mail email correo smtp
  imap pop ftp cdn static assets img images media files docs help ayuda soporte support status estado blog dev
  staging test tests demo beta qa sandbox preview auth login logout registro signup alta cuenta account billing
  pagos cobro cobros facturacion dashboard pos caja cocina kitchen sistema system root ns ns1 ns2 mx webmail panel
  console consola portal m mobile legal privacidad terminos contacto precios pricing about nosotros ws wss socket
  realtime functions storage supabase caddy _caddy restablecer seguir p`.split(/\s+/),
)

/** `taken` is the backend's verdict; the other two are those of `validarSubdominio`. */
export const MENSAJES_SUBDOMINIO = {
  invalid: 'Usa de 3 a 40 letras minúsculas, números o guiones (sin guion al inicio o al final).',
  reserved: 'Esa dirección está reservada por Tavrix.',
  taken: 'Esa dirección ya la usa otro restaurante.',
} as const

const LARGO_MAXIMO = 40

/** Proposes an address for a restaurant's name. The proposal may still be too short or reserved. */
export function slugSubdominio(nombre: string | null | undefined): string {
  return slugTexto(nombre ?? '')
    .slice(0, LARGO_MAXIMO)
    .replace(/-$/, '')
}

export function validarSubdominio(candidato: string): 'invalid' | 'reserved' | null {
  const slug = candidato.trim().toLowerCase()
  const bienFormado = /^[a-z0-9]+(-[a-z0-9]+)*$/.test(slug) && slug.length >= 3 && slug.length <= LARGO_MAXIMO
  if (!bienFormado) return 'invalid'
  return SUBDOMINIOS_RESERVADOS.has(slug) ? 'reserved' : null
}
