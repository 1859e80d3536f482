// The cash-register app signs and prints for the page that it shows in its window. Older versions only sign.

export interface ImpresoraDeRed {
  readonly host: string
  readonly port: number
}

declare global {
  interface PuenteCaja {
    readonly esCaja?: boolean
    certificadoQz?(): Promise<string>
    firmarQz?(peticion: string): Promise<string>
    impresoras?(): Promise<string[]>
    buscarImpresorasRed?(): Promise<ImpresoraDeRed[]>
    imprimir?(destino: string, datos: Uint8Array): Promise<unknown>
  }
}

type PuenteQueFirma = PuenteCaja & Required<Pick<PuenteCaja, 'firmarQz' | 'certificadoQz'>>
type PuenteQueImprime = PuenteQueFirma & Required<Pick<PuenteCaja, 'impresoras' | 'imprimir'>>

export function puenteCaja(): PuenteQueFirma | null {
  const puente = globalThis.window?.tavrixCaja
  return puente?.esCaja === true && typeof puente.firmarQz === 'function' ? (puente as PuenteQueFirma) : null
}

export function puenteImpresion(): PuenteQueImprime | null {
  const puente = puenteCaja()
  return typeof puente?.imprimir === 'function' && typeof puente.impresoras === 'function'
    ? (puente as PuenteQueImprime)
    : null
}

/** Whether this computer prints without QZ Tray. */
export function esCajaConImpresion(): boolean {
  return puenteImpresion() !== null
}
