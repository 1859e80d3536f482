import { spawn } from 'node:child_process'

interface OpcionesDeCorrida {
  readonly callado?: boolean
  readonly entorno?: Readonly<Record<string, string>>
}

/** Runs a program of the project's Node to its end. */
export function correr(
  argumentos: readonly string[],
  { callado = false, entorno = {} }: OpcionesDeCorrida = {},
): Promise<{ codigo: number; salida: string }> {
  return new Promise((resolver) => {
    const proceso = spawn(process.execPath, argumentos, {
      env: { ...process.env, ...entorno },
      stdio: ['ignore', callado ? 'pipe' : 'inherit', callado ? 'pipe' : 'inherit'],
    })
    let salida = ''
    proceso.stdout?.on('data', (trozo) => {
      salida += trozo
    })
    proceso.stderr?.on('data', (trozo) => {
      salida += trozo
    })
    proceso.on('close', (codigo) => resolver({ codigo: codigo ?? 1, salida }))
  })
}
