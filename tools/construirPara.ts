import { construirCliente } from './construir.ts'

// Builds the client for a backend on another host, into `dist`.

const { VITE_SUPABASE_URL: direccion, VITE_SUPABASE_PUBLISHABLE_KEY: clavePublica } = process.env
if (!direccion || !clavePublica) {
  console.error(
    'Name the backend in VITE_SUPABASE_URL, and its publishable key in VITE_SUPABASE_PUBLISHABLE_KEY.',
  )
  process.exit(2)
}
await construirCliente({ direccion, clavePublica, destino: 'dist' })
console.log('The client stands in dist.')
