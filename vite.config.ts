import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { instaladorPublicado } from './tools/instaladorPublicado.ts'
import { pictogramasDelSitio, siempreJuntos, tambienSinApp } from './tools/siempreJuntos.ts'
import { trabajador } from './tools/trabajador.ts'

/** What screens stand on. */
const BASE = /node_modules|web[\\/](core|ui)[\\/]/

process.env.VITE_INSTALADOR_CAJA ??= instaladorPublicado()

const PICTOGRAMAS = /lucide-react[\\/]dist[\\/]esm[\\/]icons/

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
        // What screens stand on must not lie in the files that name the screens. Those get a new name with every
        // build, and so would all that imports from them: each deployment would send every till the whole client.
        codeSplitting: {
          groups: [
            { name: 'arranque', test: /web[\\/]core[\\/]dominio|vite[\\/]preload-helper/, priority: 1 },
            {
              name: pictogramasDelSitio(),
              debugName: 'pictogramas del sitio',
              test: PICTOGRAMAS,
              priority: 0.95,
              includeDependenciesRecursively: false,
            },
            // Each would be a file of its own, of a few lines.
            {
              name: 'pictogramas',
              test: PICTOGRAMAS,
              priority: 0.9,
              includeDependenciesRecursively: false,
              entriesAware: true,
              entriesAwareMergeThreshold: 700,
            },
            {
              name: tambienSinApp(),
              debugName: 'también sin app',
              test: BASE,
              priority: 0.8,
              entriesAware: true,
            },
            { name: siempreJuntos(), debugName: 'siempre juntos', test: BASE, priority: 0.5 },
            { name: 'base', test: BASE, entriesAware: true },
            {
              name: 'entry-sitio',
              test: /web[\\/]platform[\\/](marketing[\\/](bloques|marco)[\\/]|marketing[\\/]\w+\.|\w*SitioTavrix\.)/,
            },
          ],
        },
      },
    },
    reportCompressedSize: false,
  },
})
