const traducciones = new WeakMap<Node, ChildNode>()

/**
 * A browser that translates a page puts elements of its own in the place of its texts. React goes on with the texts that it has
 * made: what it puts before one or takes away ends the page, and a price that it changes is seen by nobody. So a text that is
 * touched again comes back first; the browser then translates it anew.
 */
export function convivirConTraduccion(): void {
  new MutationObserver((cambios) => {
    for (const { removedNodes, addedNodes, previousSibling, nextSibling } of cambios) {
      for (const texto of removedNodes) {
        if (!(texto instanceof Text)) continue
        const traducido = [addedNodes[0], previousSibling, nextSibling].find(
          (uno) => uno?.nodeName === 'FONT',
        )
        if (traducido) traducciones.set(texto, traducido as ChildNode)
      }
    }
  }).observe(document, { childList: true, subtree: true })

  const { insertBefore, removeChild } = Node.prototype
  Node.prototype.insertBefore = function <T extends Node>(nuevo: T, siguiente: Node | null): T {
    if (siguiente) reponer(siguiente)
    return insertBefore.call(this, nuevo, siguiente) as T
  }
  Node.prototype.removeChild = function <T extends Node>(hijo: T): T {
    reponer(hijo)
    return removeChild.call(this, hijo) as T
  }
  Object.defineProperty(Text.prototype, 'nodeValue', {
    configurable: true,
    get(this: Text) {
      return this.data
    },
    set(this: Text, texto: string) {
      reponer(this)
      this.data = texto
    },
  })
}

function reponer(texto: Node): void {
  if (texto.parentNode) return
  const traducido = traducciones.get(texto)
  if (traducido?.isConnected) traducido.replaceWith(texto)
}
