import type { Comanda } from '@/printing/Comanda.ts'
import type { AreaConImpresora } from '@/printing/comandera/AjusteComandera.ts'
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import type { EstadoEstacion } from '@/printing/estacion/EstadoEstacion.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'
import type { ResultadoImpresion } from '@/printing/imprimirComanda.ts'

/** A ticket that this device has printed, or has tried to. */
export interface ComandaReciente {
  readonly clave: string
  readonly comanda: Comanda
  readonly destino: string | null
  readonly anchoLinea: number
  readonly ok: boolean
  readonly error?: string
  /** ISO time of printing. */
  readonly en: string
}

/** The print station of this till, as its screen sees it. */
export interface EstacionComandas {
  readonly estado: EstadoEstacion
  readonly usaComandera: boolean
  readonly anchoMm: AnchoPapel
  readonly general: ImpresoraConfig | null
  readonly areas: readonly AreaConImpresora[]
  readonly avisos: readonly string[]
  readonly encendida: boolean
  readonly recientes: readonly ComandaReciente[]
  readonly ultimoFallo: string | null
  cambiarEncendida(encendida: boolean): void
  /** Prints the ticket with this key again; the newest one when no key is given. */
  reimprimir(clave?: string): Promise<ResultadoImpresion>
  imprimirPrueba(impresora?: ImpresoraConfig, area?: string): Promise<ResultadoImpresion>
  reintentarQz(): Promise<boolean>
}
