/*
 * Checks that a browser folder is held by a living process and comes free when that process dies.
 * The holder has to be a real second process, which the test can kill.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { elegirPerfil } from './elegirPerfil.ts'

test('a second register has a browser folder of its own until the first one ends, however it ends', async () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-perfil-'))
  const modulo = JSON.stringify(new URL('elegirPerfil.ts', import.meta.url).href)
  const guion = `import { elegirPerfil } from ${modulo}
    await elegirPerfil(${JSON.stringify(carpeta)})
    console.log('listo')
    setInterval(() => {}, 1000)`
  const primera = spawn(process.execPath, ['--input-type=module', '-e', guion])
  try {
    // The child prints only after it has its folder; asking sooner would be a race for `perfil-1`.
    await once(primera.stdout, 'data')
    expect((await elegirPerfil(carpeta)).carpeta).toBe(join(carpeta, 'perfil-2'))
    // SIGKILL leaves the child no chance to release anything itself.
    primera.kill('SIGKILL')
    await once(primera, 'close')
    expect((await elegirPerfil(carpeta)).carpeta).toBe(join(carpeta, 'perfil-1'))
  } finally {
    primera.kill('SIGKILL')
    rmSync(carpeta, { recursive: true })
  }
})
