import { construirCliente } from './construir.ts'

await construirCliente(JSON.parse(process.argv[2] ?? ''))
