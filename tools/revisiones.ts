/*
 * Runs a fixed list of static checks as processes of their own, all started together, and prints a
 * line for each as it ends. The output of a check is held back and shown only if it fails. The
 * caller gets the counts and decides about the exit code.
 */
import { correr } from './correr.ts'

/**
 * A title first, then the script and its arguments as `correr` takes them.
 */
const revisiones = [
  ['Types of the server and its tools', 'node_modules/typescript/bin/tsc', '-p', 'tsconfig.node.json'],
  ['Types of the client', 'node_modules/typescript/bin/tsc', '-p', 'tsconfig.web.json'],
  ["Types of the register's own pages", 'node_modules/typescript/bin/tsc', '-p', 'tsconfig.caja.json'],
  ['Lint and format', 'node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings', '.'],
  ['The rooms of the client stand in their order', 'tools/cuartos.ts'],
  ['Migrations and typed schema follow from the schemas', 'tools/tipos.ts', '--check'],
  ['Released migrations are as they were', 'tools/sellar.ts', '--check'],
] as const

/**
 * Checks what can be told without running the system. Each check says nothing when it passes; gives how many failed.
 */
export async function revisar(): Promise<{ pasadas: number; falladas: number }> {
  // A failed check resolves to false instead of rejecting, so the others still run to their end
  // and report.
  const pasan = await Promise.all(
    revisiones.map(async ([titulo, ...orden]) => {
      const { codigo, salida } = await correr(orden, { callado: true })
      console.log(`${codigo === 0 ? '✓' : '✗'} ${titulo}`)
      if (codigo !== 0) console.log(salida)
      return codigo === 0
    }),
  )
  const pasadas = pasan.filter(Boolean).length
  return { pasadas, falladas: pasan.length - pasadas }
}
