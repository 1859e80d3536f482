import { useRef } from 'react'
import { extensionDe } from '@/core/archivos/extensionDe.ts'
import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { rutaArchivoEmpresa } from '@/core/empresa/rutaArchivoEmpresa.ts'

/** Where the receipts of the books lie. */
export const CUBO_DE_COMPROBANTES = 'expense-evidence'

/**
 * Stores the photo of a receipt and gives its path, under which a record keeps it. Saved again after a failure, the form
 * does not upload the same photo a second time.
 */
export function useSubirComprobante(carpeta: string, prefijo = ''): (foto: File) => Promise<string> {
  const subido = useRef<{ readonly foto: File; readonly ruta: string } | null>(null)
  return async (foto) => {
    if (subido.current?.foto === foto) return subido.current.ruta
    const ruta = rutaArchivoEmpresa(carpeta, `${prefijo}${Date.now()}.${extensionDe(foto.name)}`)
    await subirArchivo(CUBO_DE_COMPROBANTES, ruta, foto)
    subido.current = { foto, ruta }
    return ruta
  }
}
