import type { RespuestaGuardar } from '../direccion/guardarRestaurante.ts'
import type { ImpresoraHallada } from '../impresion/crearBusquedaEnRed.ts'
import type { LugarImpreso } from '../impresion/imprimirRedConReencuentro.ts'

/** What a page is told of the register before its own scripts run. */
export interface InfoCaja {
  readonly origen: string | null
  readonly host: string | null
  readonly slug: string | null
  readonly version: string
  /** Whether the page came from the register's own copy. */
  readonly copiaLocal: boolean
  readonly plataforma: string
}

/** Requests of pages, with what they are answered. */
export interface Peticiones {
  certificadoQz(): string
  firmarQz(peticion: string): string
  impresoras(): readonly string[]
  buscarImpresorasRed(): readonly ImpresoraHallada[]
  imprimir(destino: string, datos: Uint8Array): LugarImpreso | null
  guardarRestaurante(direccion: string, confirmado: boolean): RespuestaGuardar
}

/** What pages say without waiting for an answer. */
export interface Avisos {
  recargarEnLinea(): void
  posponerAvisoConexion(): void
  instalarActualizacion(): void
  posponerActualizacion(): void
  reintentar(destino: string): void
}

/** What the main process tells the page in the window. */
export interface Noticias {
  readonly volvioInternet: null
  readonly actualizacionLista: { readonly version: string }
}
