import { readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { construirCliente } from '../../tools/construir.ts'
import { leerOCrearClaves } from '../claves.ts'
import { abrirServidor } from '../servidor.ts'
import { ajustesDeRecorridos } from './ajustesDeRecorridos.ts'
import { prestarBase } from './bases/base.ts'

// The server of the journeys through a browser, with the demo restaurants and a database of its own.

const { DATOS_DE_RECORRIDOS: datos = '' } = process.env
const ajustes = ajustesDeRecorridos()
const prestada = await prestarBase(ajustes.carpetaSupabase, datos)

// The client is built with this installation's key; the demo accounts have the password of the copied database.
const archivo = join(datos, 'claves.json')
const { demo } = JSON.parse(await readFile(archivo, 'utf8')) as { demo: string }
const claves = await leerOCrearClaves(ajustes.carpetaDatos)
await writeFile(archivo, JSON.stringify({ ...claves, demo }))
await construirCliente({ direccion: '', clavePublica: claves.publica, destino: ajustes.carpetaCliente })

const servidor = await abrirServidor({ ...ajustes, carpetaDatos: datos, baseAjena: prestada.destino })
process.once('SIGTERM', async () => {
  await servidor.cerrar()
  await prestada.devolver()
  await rm(datos, { recursive: true, force: true })
  process.exit(0)
})
