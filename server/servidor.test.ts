import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from './pruebas/servidor.ts'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba()
})
afterAll(() => servidor.cerrar())

test('answers its health check', async () => {
  expect((await fetch(`${servidor.url}/healthz`)).status).toBe(200)
})
