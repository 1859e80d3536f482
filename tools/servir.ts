import { access } from 'node:fs/promises'
import { ErrorDeAjuste, leerAjustes, opcionesDeAjuste } from '../server/ajustes.ts'
import { leerOCrearClaves } from '../server/claves.ts'
import { ErrorDeCarpetaEnUso } from '../server/database/cerradura.ts'
import { ErrorDeBaseDanada } from '../server/database/errores.ts'
import { ErrorDeMigracion } from '../server/database/migraciones.ts'
import { abrirServidor } from '../server/servidor.ts'
import { construirCliente } from './construir.ts'

if (process.argv.includes('--help')) {
  imprimirAyuda()
} else {
  await servir().catch((causa: unknown) => {
    console.error(`\n${explicar(causa)}`)
    process.exit(1)
  })
}

async function servir(): Promise<void> {
  const ajustes = leerAjustes(process.env)
  const primeraVez = await access(`${ajustes.carpetaDatos}/base`).then(
    () => false,
    () => true,
  )
  const claves = await leerOCrearClaves(ajustes.carpetaDatos, ajustes.claveDemo)
  await construirCliente({
    direccion: '',
    clavePublica: claves.publica,
    destino: ajustes.carpetaCliente,
  })
  if (primeraVez) {
    const conDemo = ajustes.cargarDemo ? ' and the demo restaurants' : ''
    console.log(`Making the database${conDemo} (once; some seconds) …`)
  }
  const servidor = await abrirServidor(ajustes)

  // What escapes every handler concerns one request at most: the others go on.
  const registrar = (causa: unknown) => console.error('Unexpected error:', causa)
  process.on('uncaughtException', registrar)
  process.on('unhandledRejection', registrar)

  let cerrando = false
  const cerrar = () => {
    if (cerrando) return
    cerrando = true
    servidor.cerrar().then(
      () => process.exit(0),
      () => process.exit(1),
    )
  }
  process.on('SIGINT', cerrar)
  process.on('SIGTERM', cerrar)

  const direccion = (nombre: string) => `http://${nombre}:${servidor.puerto}`
  console.log(`
Tavrix is running.

  ${direccion('demo.localhost')}      a restaurant's site; its staff sign in under /pos
  ${direccion('localhost')}           the platform
`)
  if (ajustes.cargarDemo) {
    console.log(`  Sign in as  admin@demo.test, cajero@demo.test, mesero@demo.test … (one account for each role)
  Password    ${claves.demo}
  Start with  ${direccion('demo.localhost')}/pos
`)
  }
  console.log('Ctrl-C ends it.')
}

function explicar(causa: unknown): string {
  if (causa instanceof ErrorDeAjuste) return causa.message
  if (causa instanceof ErrorDeMigracion) {
    return `A migration failed, and the data is as it was before it: ${causa.message}`
  }
  const { puerto, anfitrion, carpetaDatos } = leerAjustes(process.env)
  if (causa instanceof ErrorDeCarpetaEnUso) {
    return `Another Tavrix is running with the data in ${carpetaDatos}. End it first, or choose another folder: DATOS=<folder> npm start`
  }
  if (causa instanceof ErrorDeBaseDanada) {
    return `The database in ${carpetaDatos} is damaged and was left as it is. Put back a copy of that folder, or choose another one: DATOS=<folder> npm start`
  }
  const { code, syscall, path = carpetaDatos } = Object(causa) as NodeJS.ErrnoException
  if (syscall === 'listen' && code === 'EACCES') {
    return `Port ${puerto} is not open to this account. Choose another one: PUERTO=4001 npm start`
  }
  switch (code) {
    case 'EADDRINUSE':
      return `Port ${puerto} is in use by another program. Choose another one: PUERTO=4001 npm start`
    case 'EADDRNOTAVAIL':
    case 'ENOTFOUND':
      return `${anfitrion} is no address of this machine. Choose another one: ANFITRION=127.0.0.1 npm start`
    case 'EACCES':
    case 'EPERM':
    case 'EROFS':
    case 'ENOENT':
    case 'ENOTDIR':
      return path.startsWith(carpetaDatos)
        ? `The folder ${carpetaDatos} cannot be written. Choose another one: DATOS=<folder> npm start`
        : `${path} is missing or closed to this account.`
    default:
      return causa instanceof Error ? (causa.stack ?? causa.message) : String(causa)
  }
}

function imprimirAyuda(): void {
  console.log('npm start serves Tavrix on this machine. Settings, read from the environment:\n')
  for (const { nombre, defecto, ayuda } of opcionesDeAjuste) {
    console.log(`  ${nombre.padEnd(20)} ${ayuda} (${defecto})`)
  }
}
