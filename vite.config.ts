import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { instaladorPublicado } from './tools/instaladorPublicado.ts'
import { partesDelCliente } from './tools/partesDelCliente.ts'
import { trabajador } from './tools/trabajador.ts'

process.env.VITE_INSTALADOR_CAJA ??= instaladorPublicado()

export default defineConfig({
  plugins: [react(), tailwindcss(), trabajador('web/app/trabajador/trabajador.ts')],
  resolve: {
    alias: [
      { find: '@', replacement: fileURLToPath(new URL('./web', import.meta.url)) },
      {
        find: /^@supabase\/storage-js$/,
        replacement: fileURLToPath(new URL('./web/core/backend/almacenPerezoso.ts', import.meta.url)),
      },
      {
        find: /^@supabase\/realtime-js$/,
        replacement: fileURLToPath(new URL('./web/core/backend/canalesPerezosos.ts', import.meta.url)),
      },
      {
        find: /^\.\/lib\/webauthn$/,
        replacement: fileURLToPath(new URL('./web/core/backend/sinLlavesDeDispositivo.ts', import.meta.url)),
      },
    ],
  },
  build: {
    target: ['chrome111', 'safari16.4', 'firefox114'],
    rolldownOptions: {
      output: {
        // The banner of a new version compares the name of the entry script, /assets/index-<hash>.js.
        entryFileNames: 'assets/index-[hash].js',
        chunkFileNames: ({ name }) => `assets/${name.split('~')[0]}-[hash].js`,
        codeSplitting: { groups: partesDelCliente() },
      },
    },
    reportCompressedSize: false,
  },
})
