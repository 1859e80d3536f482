import { registerHooks } from 'node:module'
import { fileURLToPath } from 'node:url'

/** Lets this thread import the project's modules as they were read at the server's start, with the packages that they name. */
export function prepararModulos(fuentes: ReadonlyMap<string, string>): void {
  registerHooks({
    resolve(pedido, contexto, seguir) {
      const paquete = /^(?:npm|jsr):\/?((?:@[^/]+\/)?[^/@]+)(?:@[^/]+)?(\/.+)?$/.exec(pedido)
      if (!paquete) return seguir(pedido, contexto)
      return seguir(`${paquete[1]}${paquete[2] ?? ''}`, { ...contexto, parentURL: import.meta.url })
    },
    load(url, contexto, seguir) {
      const source = url.startsWith('file:') ? fuentes.get(fileURLToPath(url)) : undefined
      return source === undefined
        ? seguir(url, contexto)
        : { source, format: url.endsWith('.json') ? 'json' : 'module', shortCircuit: true }
    },
  })
}
