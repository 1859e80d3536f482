import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { trabajador } from './tools/trabajador.ts'

export default defineConfig({
  plugins: [react(), tailwindcss(), trabajador('web/app/trabajador/trabajador.ts')],
  resolve: { alias: { '@': fileURLToPath(new URL('./web', import.meta.url)) } },
  build: {
    target: ['chrome111', 'safari16.4', 'firefox114'],
    // The banner of a new version compares the name of the entry script, /assets/index-<hash>.js.
    rolldownOptions: { output: { entryFileNames: 'assets/index-[hash].js' } },
    reportCompressedSize: false,
  },
})
