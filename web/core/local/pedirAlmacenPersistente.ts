let pedido = false

/** Asks the browser, once per page, not to clear this site's storage when the disk runs full. */
export async function pedirAlmacenPersistente(): Promise<boolean> {
  if (pedido) return false
  pedido = true
  try {
    const { storage } = navigator
    return (await storage.persisted()) || (await storage.persist())
  } catch {
    return false
  }
}
