import { spawnSync } from 'node:child_process'
import { chmod, cp, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'

let raiz: string
const sueltos = () => join(raiz, 'programas')

beforeAll(async () => {
  raiz = await mkdtemp(join(tmpdir(), 'tavrix-iniciar-'))
  await mkdir(join(raiz, 'tools'))
  await mkdir(sueltos())
  await cp(join(import.meta.dirname, 'iniciar.mjs'), join(raiz, 'tools/iniciar.mjs'))
  await writeFile(join(raiz, 'package-lock.json'), '{}')
  await writeFile(join(raiz, 'programa.ts'), `const saludo: string = 'corre'\nconsole.log(saludo)\n`)
  await writeFile(join(raiz, 'tools/respaldo.ts'), '')
})
afterAll(() => rm(raiz, { recursive: true, force: true }))

/** Puts an installer in place that notes its call and then does what the script says. */
async function npmQue(guion: string): Promise<void> {
  await writeFile(join(sueltos(), 'npm'), `#!/bin/sh\necho x >> '${raiz}/llamadas'\n${guion}\n`)
  await chmod(join(sueltos(), 'npm'), 0o755)
}

async function iniciar(programa = 'programa.ts') {
  const { status, stdout, stderr } = spawnSync(process.execPath, ['tools/iniciar.mjs', programa], {
    cwd: raiz,
    encoding: 'utf8',
    env: { ...process.env, PATH: [sueltos(), dirname(process.execPath), process.env.PATH].join(delimiter) },
  })
  const llamadas = (await readFile(join(raiz, 'llamadas'), 'utf8')).trim().split('\n').length
  return { status, stdout, stderr, llamadas }
}

test.skipIf(process.platform === 'win32')(
  'a half-filled installation is never taken for a whole one',
  async () => {
    const completa = `mkdir -p node_modules/node/bin && ln -sf '${process.execPath}' node_modules/node/bin/node`
    await npmQue('mkdir -p node_modules')
    expect(await iniciar()).toMatchObject({
      status: 1,
      stderr: expect.stringContaining('incomplete'),
      llamadas: 1,
    })

    await npmQue(completa)
    expect(await iniciar()).toMatchObject({
      status: 0,
      stdout: expect.stringMatching(/corre\n$/),
      llamadas: 2,
    })
    expect(await iniciar()).toMatchObject({ status: 0, llamadas: 2 })

    // Another version of the project, whose packages cannot be had; then the first one again, which still has its own.
    await writeFile(join(raiz, 'package-lock.json'), '{ }')
    await npmQue('mkdir -p node_modules; exit 1')
    expect((await iniciar()).status).toBe(1)
    // Copies go on being made meanwhile.
    expect(await iniciar('tools/respaldo.ts')).toMatchObject({ status: 0, llamadas: 3 })
    await writeFile(join(raiz, 'package-lock.json'), '{}')
    expect(await iniciar()).toMatchObject({ status: 0, llamadas: 3 })

    // Fetched while the version before runs, they are there when the next one starts.
    await writeFile(join(raiz, 'package-lock.json'), '{ }')
    await npmQue(`${completa}; touch node_modules/nueva`)
    expect(await iniciar('--traer')).toMatchObject({ status: 0, llamadas: 4 })
    expect(await readdir(join(raiz, 'node_modules'))).not.toContain('nueva')
    await npmQue('exit 1')
    expect(await iniciar()).toMatchObject({ status: 0, llamadas: 4 })
    expect(await readdir(join(raiz, 'node_modules'))).toContain('nueva')
  },
)
