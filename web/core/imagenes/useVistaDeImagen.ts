import { useEffect, useState } from 'react'

/** Where a picture can be seen: a stored one under its own address, a chosen file under one of this page. */
export function useVistaDeImagen(imagen: string | File | null): string | null {
  const [delArchivo, setDelArchivo] = useState<string | null>(null)
  useEffect(() => {
    if (!(imagen instanceof File)) return
    const direccion = URL.createObjectURL(imagen)
    setDelArchivo(direccion)
    return () => {
      URL.revokeObjectURL(direccion)
      setDelArchivo(null)
    }
  }, [imagen])
  return imagen instanceof File ? delArchivo : imagen || null
}
