import type { Fila } from '@/core/backend/Fila.ts'

export const TITULO_MAXIMO = 60
export const MENSAJE_MAXIMO = 160

/** The pages that a notice may open when it is tapped. */
export const PAGINAS = [
  { valor: '/promociones', etiqueta: 'Promociones' },
  { valor: '/menu', etiqueta: 'Menú' },
  { valor: '/', etiqueta: 'Inicio' },
] as const
type Pagina = (typeof PAGINAS)[number]['valor']

/** A notice to customers' phones, as somebody is writing it. */
export interface Campana {
  readonly titulo: string
  readonly mensaje: string
  readonly destino: 'all' | 'branch'
  readonly sucursal: string | undefined
  readonly pagina: Pagina
}

export type CampanaEnviada = Pick<
  Fila<'push_campaigns'>,
  'id' | 'title' | 'body' | 'target' | 'branch_id' | 'sent_count' | 'created_at'
>

export function estaCompleta({ titulo, mensaje, destino, sucursal }: Campana): boolean {
  return titulo.trim() !== '' && mensaje.trim() !== '' && (destino === 'all' || sucursal !== undefined)
}

/** What the backend is asked to send. */
export function pedidoDeEnvio({ titulo, mensaje, destino, sucursal, pagina }: Campana) {
  return {
    title: titulo.trim(),
    body: mensaje.trim(),
    url: pagina,
    target: destino === 'all' ? { type: 'all' } : { type: 'branch', branch_id: sucursal },
    log: true,
  }
}
