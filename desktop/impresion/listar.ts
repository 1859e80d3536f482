export interface VentanaConImpresoras {
  impresoras(): Promise<readonly string[]>
}

/** Names of the printers installed on this computer, for the page and for `imprimir`. */
export async function listar(ventana: VentanaConImpresoras): Promise<string[]> {
  return (await ventana.impresoras()).filter((nombre) => nombre !== '')
}
