import { createServer } from 'vite'
import { leerAjustes } from '../server/ajustes.ts'
import { abrirServidor } from '../server/servidor.ts'
import { correr } from './correr.ts'
import { explicar } from './explicar.ts'
import { firmaQz } from './firmaQz.ts'

// The page comes from Vite with hot reload; everything that is the backend's goes on to the server behind it.
const ajustes = leerAjustes(process.env)
Object.assign(process.env, firmaQz(ajustes.carpetaDatos, process.env))
const servidor = await abrirServidor({ ...ajustes, puerto: 0, vigilarFunciones: true }).catch(
  (causa: unknown) => {
    console.error(explicar(causa))
    process.exit(1)
  },
)
// The typed schema follows migrations that have changed since.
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

for (const senal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(senal, async () => {
    await pagina.close()
    await servidor.cerrar()
    process.exit(0)
  })
}
