/** What the phone app puts on its pages before any script runs. */
interface VentanaDelTelefono {
  readonly androidBridge?: unknown
  readonly webkit?: { readonly messageHandlers?: { readonly bridge?: unknown } }
}

/**
 * Whether the page runs inside the phone app, where its own address names no restaurant. Asked without the app's
 * library, which a browser then never loads.
 */
export function enAppNativa(): boolean {
  const { androidBridge, webkit } = globalThis as VentanaDelTelefono
  return Boolean(androidBridge ?? webkit?.messageHandlers?.bridge)
}
