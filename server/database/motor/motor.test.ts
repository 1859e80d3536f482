/*
 * Runs a real PostgreSQL through start, kill, restart and shutdown, by way of the whole server or
 * of `Motor` alone, and checks which rows, files and processes are left. The first and last tests
 * share one folder, so the last one starts on the cluster that the first one made; the two between
 * them use folders of their own. Kills aimed at PostgreSQL take its process number from the lock
 * file of the cluster's folder.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, rm, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { leerAjustes } from '../../ajustes.ts'
import { proyectoDePrueba } from '../../pruebas/servidor.ts'
import { abrirServidor, type Servidor } from '../../servidor.ts'
import { ErrorDeCarpetaEnUso } from '../cerradura.ts'
import { BaseAusente } from '../errores.ts'
import { Motor } from './motor.ts'
import { estaVivo, leerCerrojo } from './zocalo.ts'

let carpeta: string
beforeAll(async () => {
  // Longer than the path of a socket may be.
  carpeta = join(await mkdtemp(join(tmpdir(), 'tavrix-')), 'una-carpeta-con-nombre-largo'.repeat(4))
})
// One level up is the folder from `mkdtemp`, so the link that the first test lays beside `carpeta`
// goes too.
afterAll(() => rm(join(carpeta, '..'), { recursive: true, force: true }))

const abrir = (datos = carpeta, preparar?: () => Promise<void>): Promise<Servidor> =>
  abrirServidor(
    leerAjustes({ PUERTO: '0', DATOS: datos, SUPABASE_DIR: proyectoDePrueba, DEMO: 'no' }),
    preparar,
  )

test('the server runs a PostgreSQL of its own that sorts names as people do, and starts it again when it is killed', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  const servidor = await abrir()
  const { base } = servidor
  await base.consultar(`insert into cuadernos (titulo) values ('queda')`)
  const nombres = `select nombre from (values ('arroz'), ('Árbol'), ('agua'), ('Zanahoria')) n (nombre) order by 1`
  // Plain byte order would give Zanahoria, agua, arroz, Árbol.
  expect(await base.consultar(nombres)).toEqual(
    ['agua', 'Árbol', 'arroz', 'Zanahoria'].map((nombre) => ({ nombre })),
  )
  const [proceso] = (await leerCerrojo(join(carpeta, 'base'))) ?? []
  process.kill(Number(proceso), 'SIGKILL')
  // The outage has to be seen first: the wait for `true` below could otherwise pass before the
  // death is noticed.
  await vi.waitFor(() => expect(base.disponible).toBe(false))
  await expect(base.consultar('select 1')).rejects.toThrow(BaseAusente)
  await vi.waitFor(() => expect(base.disponible).toBe(true), 15_000)
  expect(await base.consultar('select titulo from cuadernos')).toEqual([{ titulo: 'queda' }])

  const otroNombre = `${carpeta}-enlace`
  await symlink(carpeta, otroNombre)
  const construir = vi.fn()
  // The link is another name for a folder in use. The refusal must come before `construir` runs
  // and, as the next query shows, leave the running PostgreSQL alone.
  await expect(abrir(otroNombre, construir)).rejects.toThrow(ErrorDeCarpetaEnUso)
  expect(construir).not.toHaveBeenCalled()
  expect(await base.consultar('select 1 as uno')).toEqual([{ uno: 1 }])
  await servidor.cerrar()
  registro.mockRestore()
})

test('closed while its PostgreSQL is being started again, the server leaves none behind', async () => {
  const datos = await mkdtemp(join(tmpdir(), 'tavrix-'))
  const base = join(datos, 'base')
  const motor = await Motor.abrir(base)
  const { promise: cerrado, resolve } = Promise.withResolvers<void>()
  // The guard logs just before it starts PostgreSQL again, so closing from inside that call lands
  // in the middle of the restart.
  const registro = vi.spyOn(console, 'error').mockImplementation(() => resolve(motor.cerrar()))
  process.kill(Number((await leerCerrojo(base))?.[0]), 'SIGKILL')
  await cerrado
  expect(await estaVivo(base)).toBe(false)
  registro.mockRestore()
  await rm(datos, { recursive: true })
})

test('what is left of a damaged database stays as it is', async () => {
  const restos = await mkdtemp(join(tmpdir(), 'tavrix-'))
  // As the folder exists, no cluster is made in it, and the missing password file stops the
  // opening.
  await mkdir(join(restos, 'global'))
  await expect(Motor.abrir(restos)).rejects.toMatchObject({ motivo: 'danada' })
  expect(await readdir(restos)).toEqual(['global'])
  await rm(restos, { recursive: true })
})

test('killed again and again while it is written to, the server loses nothing that it has answered', async () => {
  const entorno = { PUERTO: '0', DATOS: carpeta, SUPABASE_DIR: proyectoDePrueba, DEMO: 'no' }
  const respondidas: string[] = []
  for (let muerte = 0; muerte < 3; muerte++) {
    const proceso = fork(join(import.meta.dirname, 'pruebas/servir.ts'), { env: entorno, execArgv: [] })
    const [{ puerto, clave }] = await once(proceso, 'message')
    const escribir = async (titulo: string): Promise<void> => {
      const respuesta = await fetch(`http://127.0.0.1:${puerto}/rest/v1/cuadernos`, {
        method: 'POST',
        headers: { apikey: clave, 'content-type': 'application/json' },
        body: JSON.stringify({ titulo }),
      }).catch(() => null)
      // A request cut off by the kill counts as unanswered, whether or not its row was stored.
      if (respuesta?.status === 201) respondidas.push(titulo)
    }
    const antes = respondidas.length
    const escrituras = Array.from({ length: 8 }, async (_, quien) => {
      // `exitCode` stays null after death by a signal, so `killed` is what ends the loop then.
      for (let vez = 0; proceso.exitCode === null && !proceso.killed; vez++) {
        await escribir(`${muerte}-${quien}-${vez}`)
      }
    })
    await vi.waitFor(() => expect(respondidas.length).toBeGreaterThan(antes + 50), 15_000)
    // The killed server's PostgreSQL outlives it, or dies with it as in a power cut.
    const [motor] = (await leerCerrojo(join(carpeta, 'base'))) ?? []
    proceso.kill('SIGKILL')
    // Only round 1 kills both; after rounds 0 and 2 the next start meets a PostgreSQL that may
    // still be running.
    if (muerte % 2 === 1) process.kill(Number(motor), 'SIGKILL')
    await Promise.all(escrituras)
  }
  const servidor = await abrir()
  const guardadas = await servidor.base.consultar<{ titulo: string }>('select titulo from cuadernos')
  await servidor.cerrar()
  // Three rounds of at least 51 answers make 153, so the comparison below cannot pass on an empty
  // list.
  expect(respondidas.length).toBeGreaterThan(150)
  const titulos = new Set(guardadas.map(({ titulo }) => titulo))
  expect(respondidas.filter((titulo) => !titulos.has(titulo))).toEqual([])
}, 60_000)
