/*
 * Starts the server on this machine and prints how to reach it, or with --help only lists the
 * settings. During the start a callback builds the client with the public key that it is handed.
 * Once the server is open, the version of the data is noted, the handlers for stray errors and for
 * signals are set, and the directions are printed. A failure on the way is explained on the
 * console and ends the process with code 1.
 */
import { existsSync } from 'node:fs'
import { sitioPublico } from '../server/ajustes.ts'
import { vigilarEntrada } from '../server/entrada.ts'
import { opcionesDeAjuste } from '../server/opcionesDeAjuste.ts'
import { buscarDemo } from '../server/restaurantes/buscarRestaurantes.ts'
import { abrirServidor } from '../server/servidor.ts'
import { ajustesDeAqui } from './ajustesDeAqui.ts'
import { construirCliente } from './construir.ts'
import { explicar } from './explicar.ts'
import { firmaQz } from './firmaQz.ts'
import { anotarVersion } from './versionDeDatos.ts'

if (process.argv.includes('--help')) {
  imprimirAyuda()
} else {
  await servir().catch((causa: unknown) => {
    console.error(`\n${explicar(causa)}`)
    // Exits outright, since whatever was opened before the failure could keep the process alive.
    process.exit(1)
  })
}

async function servir(): Promise<void> {
  const ajustes = ajustesDeAqui()
  // The client is built in here because the build needs `publica`, which comes as an argument of
  // this callback.
  const servidor = await abrirServidor(ajustes, async ({ publica }) => {
    Object.assign(process.env, firmaQz(ajustes.carpetaDatos, process.env))
    await construirCliente({
      direccion: '',
      clavePublica: publica,
      destino: ajustes.carpetaCliente,
      aparte: true,
    })
    // The message is meant for a first start only: with a database from elsewhere, or with a
    // `base` folder already there, none has to be made.
    if (ajustes.baseAjena || existsSync(`${ajustes.carpetaDatos}/base`)) return
    const conDemo = ajustes.cargarDemo ? ' and the demo restaurants' : ''
    console.log(`Making the database${conDemo} (once; some seconds) …`)
  })
  // Noted only after the server has opened; if that throws, this line isn't reached.
  await anotarVersion(ajustes.carpetaDatos)

  // What escapes every handler concerns one request at most: the others go on.
  const registrar = (causa: unknown) => console.error('Unexpected error:', causa)
  // Without these two handlers Node would end the process on such an error. They are set after the
  // start, so that a failure until then still reaches the catch above and stops the program.
  process.on('uncaughtException', registrar)
  process.on('unhandledRejection', registrar)

  // Closing takes time, and a second Ctrl-C meanwhile must not begin it again.
  let cerrando = false
  const cerrar = () => {
    if (cerrando) return
    cerrando = true
    // Node no longer ends by itself on a signal that has a handler, so both outcomes exit here: 0
    // after an orderly close, 1 if closing failed.
    servidor.cerrar().then(
      () => process.exit(0),
      () => process.exit(1),
    )
  }
  process.on('SIGINT', cerrar)
  process.on('SIGTERM', cerrar)

  const { sitio, cargarDemo } = ajustes
  // Only a warning: the server goes on without a mail server.
  if (sitioPublico(ajustes) && !ajustes.correo.servidor) {
    console.error(
      `No mail leaves this machine: name a mail server in CORREO_SERVIDOR. Until then new restaurants wait for the links in ${ajustes.carpetaDatos}/correo.`,
    )
  }
  if (sitio) vigilarEntrada(sitio, servidor.claves.publica)
  const direccion = (nombre: string) => `http://${nombre}:${servidor.puerto}`
  console.log(`
Tavrix is running.

  ${sitio?.origin ?? direccion('localhost')}  the platform: restaurants sign up under /registro
`)
  if (cargarDemo) {
    console.log(`  ${direccion('demo.localhost')}  a restaurant's site; its staff sign in under /pos

  Sign in as  admin@demo.test, cajero@demo.test, mesero@demo.test … (one account for each role);
              cliente@demo.test is a customer and signs in under /entrar;
              admin@nuevo.test has just signed up, at ${direccion('nuevo.localhost')}/pos, and begins with the first steps;
              operador@tavrix.test runs the platform, under ${direccion('localhost')}/plataforma
  Password    ${servidor.claves.demo}
  PIN         258036, by which a manager allows voids and large discounts
  Kitchen     /pos/cocina?pantalla=1 with PIN 5555 (crosses dishes off), 4444 (sees all) or 1111 (one area);
              a tablet that nobody has signed in to asks for the code 246810 first
  Start with  ${direccion('demo.localhost')}/pos
`)
  }
  // Looked up only when this run doesn't load the demo itself; it then finds restaurants that an
  // earlier run left in the database.
  const demo = cargarDemo ? [] : await buscarDemo(servidor.base, ajustes.carpetaSupabase)
  if (demo.length > 0) {
    console.log(`The demo restaurants are still here, and everybody knows their codes. To remove them: npm run borrar demo
`)
  }
  console.log('Ctrl-C ends it.')
}

function imprimirAyuda(): void {
  console.log('npm start serves Tavrix on this machine. Settings, from the environment or the file .env:')
  // The help is drawn from the table of settings, so one that is added there appears here without
  // further work.
  for (const [asunto, opciones] of Object.entries(opcionesDeAjuste)) {
    console.log(`\n${asunto}`)
    for (const { nombre, defecto, ayuda } of opciones) {
      console.log(`  ${nombre.padEnd(25)} ${ayuda} (${defecto})`)
    }
  }
}
