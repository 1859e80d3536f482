import { cp, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createAdaptorServer } from '@hono/node-server'
import { leerAjustes } from '../../server/ajustes.ts'
import { crearEstaticos } from '../../server/estaticos/estaticos.ts'
import { ajustesDeRecorridos } from '../../server/pruebas/ajustesDeRecorridos.ts'

export interface SitioConVersiones {
  readonly direccion: string
  /** Puts a new build in the place of the served one; only its entry script differs. */
  publicarOtra(): Promise<void>
  cerrar(): Promise<void>
}

/** Serves a copy of the built client, so that a journey can deploy without disturbing the others. */
export async function servirCopia(): Promise<SitioConVersiones> {
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-version-'))
  await cp(ajustesDeRecorridos().carpetaCliente, carpeta, { recursive: true })
  const rutas = crearEstaticos(leerAjustes({ CLIENTE: carpeta }))
  const servidor = createAdaptorServer({ fetch: rutas.fetch })
  await new Promise<void>((listo) => servidor.listen(0, '127.0.0.1', listo))
  return {
    direccion: `http://demo.localhost:${(servidor.address() as AddressInfo).port}`,
    publicarOtra: () => cambiarEntrada(carpeta),
    async cerrar() {
      const cerrado = new Promise((listo) => servidor.close(listo))
      // The journey's pages are still open, and one of them may hold its connection for minutes.
      if ('closeAllConnections' in servidor) servidor.closeAllConnections()
      await cerrado
      await rm(carpeta, { recursive: true, force: true })
    },
  }
}

async function cambiarEntrada(carpeta: string): Promise<void> {
  const inicio = await readFile(join(carpeta, 'index.html'), 'utf8')
  const entrada = /index-[\w-]+\.js/.exec(inicio)?.[0] ?? ''
  const nueva = 'index-otraVersion.js'
  await rename(join(carpeta, 'assets', entrada), join(carpeta, 'assets', nueva))
  const guiones = (await readdir(join(carpeta, 'assets'))).filter((nombre) => nombre.endsWith('.js'))
  for (const nombre of ['index.html', 'sw.js', ...guiones.map((guion) => join('assets', guion))]) {
    const texto = await readFile(join(carpeta, nombre), 'utf8')
    if (texto.includes(entrada)) await writeFile(join(carpeta, nombre), texto.replaceAll(entrada, nueva))
  }
}
