/** A photo that was uploaded for a draft and is not on the site yet. */
export interface FotoBorrador {
  /** Where it is stored. */
  readonly ruta: string
  readonly nombre: string
  /** Shows it for a while. */
  readonly url?: string | null
}

/** Marks a picture in a design as one that is still private. */
export const REF_ARCHIVO = 'archivo:'

export const esRefArchivo = (valor: unknown): valor is string =>
  typeof valor === 'string' && valor.startsWith(REF_ARCHIVO)

export const rutaRefArchivo = (referencia: string): string => referencia.slice(REF_ARCHIVO.length)
