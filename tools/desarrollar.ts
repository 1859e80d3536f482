import { createServer } from 'vite'
import { leerAjustes } from '../server/ajustes.ts'
import { abrirServidor, type Servidor } from '../server/servidor.ts'
import { abrirRehaciendo } from './abrirRehaciendo.ts'
import { correr } from './correr.ts'
import { explicar } from './explicar.ts'
import { firmaQz } from './firmaQz.ts'
import { FaltaEnEsquemas, renovarMigracion } from './migracion/renovar.ts'

// The page comes from Vite with hot reload; everything that is the backend's goes on to the server behind it.
const ajustes = leerAjustes(process.env)
Object.assign(process.env, firmaQz(ajustes.carpetaDatos, process.env))
const servidor = await abrir().catch((causa: unknown) => {
  console.error(causa instanceof FaltaEnEsquemas ? causa.message : explicar(causa))
  process.exit(1)
})
// The typed schema follows, and whatever is wrong with the migrations is told.
void correr(['tools/tipos.ts'])
const destino = `http://127.0.0.1:${servidor.puerto}`

process.env.VITE_SUPABASE_URL = ''
process.env.VITE_SUPABASE_PUBLISHABLE_KEY = servidor.claves.publica
process.env.VITE_FUENTES_URL = '/fuentes/css2?'
process.env.VITE_FUENTES_ARCHIVOS_URL = '/fuentes/'
const pagina = await createServer({
  server: {
    port: ajustes.puerto,
    strictPort: true,
    host: ajustes.anfitrion,
    allowedHosts: true,
    proxy: {
      '^/(rest|auth|storage|functions)/v1/': { target: destino, xfwd: true },
      '/realtime/v1/': { target: destino, ws: true },
      '/fuentes/': destino,
      '/healthz': destino,
      '^/(api/)?medios/': destino,
      '/dobles/': { target: destino, xfwd: true },
    },
  },
})
await pagina.listen()
console.log(
  `Developing at http://demo.localhost:${ajustes.puerto}/pos (password of the demo accounts: ${servidor.claves.demo})`,
)

async function abrir(): Promise<Servidor> {
  // The database opens with what the schemas say today.
  renovarMigracion()
  return abrirRehaciendo(ajustes, () => abrirServidor({ ...ajustes, puerto: 0, vigilarFunciones: true }))
}

for (const senal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(senal, async () => {
    await pagina.close()
    await servidor.cerrar()
    process.exit(0)
  })
}
