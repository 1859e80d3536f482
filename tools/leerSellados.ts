import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import type { Sellos } from './sellos.ts'

/**
 * The scripts that databases are made with: those sealed on the main branch. A seal that this branch has put on its own
 * migration keeps nobody from changing it until it lands.
 */
export function leerSellados(): Sellos {
  const lista = 'tools/sellos.json'
  const enRamas = ['main', 'origin/main'].flatMap((rama) => {
    try {
      const orden = ['show', `${rama}:${lista}`]
      return [execFileSync('git', orden, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] })]
    } catch {
      return []
    }
  })
  // Without Git, or in a copy that has no such branch, there is nothing but the file.
  const textos = enRamas.length > 0 ? enRamas : [readFileSync(lista, 'utf8')]
  return Object.assign({}, ...textos.map((texto) => JSON.parse(texto)))
}
