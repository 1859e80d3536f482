import { type Ajustes, leerAjustes } from '../ajustes.ts'

/** The journeys have a client of their own: built into that of `npm start`, it would change under whoever is working with it. */
export const ajustesDeRecorridos = (): Ajustes =>
  leerAjustes({ ...process.env, DEMO: 'si', CLIENTE: '.datos-recorridos/cliente' })
