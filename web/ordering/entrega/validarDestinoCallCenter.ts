interface Destino {
  readonly tipo: 'pickup' | 'delivery'
  readonly direccion: string
  /** The address was found on the map. */
  readonly hayPunto: boolean
  readonly sucursalesQueCubren: number
  /** Chosen by hand for an address that the map does not know. */
  readonly sucursalManual: string | null
  readonly sucursal: string | null
}

type Validacion =
  { readonly ok: true; readonly manual: boolean } | { readonly ok: false; readonly error: string }

/** Whether somebody can make this phone order and bring it where it has to go. */
export function validarDestinoCallCenter(destino: Destino): Validacion {
  const { tipo, direccion, hayPunto, sucursalesQueCubren, sucursalManual, sucursal } = destino
  const conSucursal: Validacion = sucursal
    ? { ok: true, manual: false }
    : { ok: false, error: 'Selecciona la sucursal' }
  if (tipo === 'pickup') return conSucursal
  if (!direccion.trim()) return { ok: false, error: 'Indica la dirección de entrega' }
  if (hayPunto) {
    return sucursalesQueCubren > 0
      ? conSucursal
      : { ok: false, error: 'Sin cobertura a domicilio. Ofrece recoger en sucursal.' }
  }
  return sucursalManual
    ? { ok: true, manual: true }
    : {
        ok: false,
        error: 'No se pudo ubicar la dirección: valídala o elige a mano la sucursal que entrega.',
      }
}
