/*
 * Runs preguntarIA against a small HTTP server on this machine, and then the sales-insight
 * function with no such server configured. The server stores each request in preguntas and answers
 * with the current text of contesta, so the first test can check both what was sent and how the
 * answer is read. Both tests share one taqueria, whose service client is put in place of the real
 * backend module. The first test leaves its counters spent and contesta changed.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { preguntarIA } from '../functions/_comun/preguntarIA.ts'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

/**
 * vi.mock is lifted above the imports, so the object it uses has to be hoisted too. The inner
 * function is replaced in beforeAll, once the server exists.
 */
const backend = vi.hoisted(() => ({ comoServicio: (): unknown => null }))
vi.mock('../functions/_comun/backend.ts', () => ({ comoServicio: () => backend.comoServicio() }))

let local: Taqueria
/** What the provider was asked, and what it answers. */
const preguntas: { llave: string | undefined; cuerpo: Record<string, unknown> }[] = []
let contesta = '{"narrativa":"Llovió."}'
const proveedor = createServer(async (peticion, respuesta) => {
  const cuerpo = (await peticion.toArray()).join('')
  preguntas.push({ llave: peticion.headers.authorization, cuerpo: JSON.parse(cuerpo) })
  respuesta.end(JSON.stringify({ choices: [{ message: { content: contesta } }] }))
})

beforeAll(async () => {
  // Gives process.env to code that asks Deno for its settings, so that vi.stubEnv reaches it.
  vi.stubGlobal('Deno', { env: { get: (nombre: string) => process.env[nombre] } })
  // Port 0 lets the system choose a free one, which the test reads from address().
  await new Promise<void>((listo) => proveedor.listen(0, '127.0.0.1', listo))
  local = await abrirTaqueria()
  const { servidor } = local
  backend.comoServicio = () => servidor.cliente(servidor.claves.servicio)
})
// Takes the IA_ settings away again, so the second test begins without a provider.
afterEach(() => void vi.unstubAllEnvs())
afterAll(async () => {
  vi.unstubAllGlobals()
  await local.cerrar()
  await new Promise((listo) => proveedor.close(listo))
})

const pregunta = {
  empresa: casa.empresa,
  instrucciones: 'Explica.',
  texto: 'Datos',
  forma: { type: 'object' },
}

test('the provider gets data apart from instructions, and gives the wanted object', async () => {
  // No address is set yet: the answer is null, not an error, and nothing reaches preguntas.
  expect(await preguntarIA(pregunta)).toBeNull()
  const { port } = proveedor.address() as AddressInfo
  vi.stubEnv('IA_URL', `http://127.0.0.1:${port}/v1/chat/completions`)
  vi.stubEnv('IA_LLAVE', 'llave')
  vi.stubEnv('IA_MODELO', 'uno')
  const imagenes = [{ tipo: 'image/png', datos: new Uint8Array([1, 2, 3]) }]
  expect(await preguntarIA({ ...pregunta, imagenes })).toEqual({ narrativa: 'Llovió.' })
  expect(preguntas).toMatchObject([
    {
      llave: 'Bearer llave',
      cuerpo: {
        model: 'uno',
        messages: [
          { role: 'system', content: expect.stringMatching(/^Explica\./) },
          {
            role: 'user',
            content: [
              { type: 'text', text: 'Datos' },
              { type: 'image_url', image_url: { url: 'data:image/png;base64,AQID' } },
            ],
          },
        ],
        response_format: { json_schema: { schema: pregunta.forma } },
      },
    },
  ])

  // Plain prose in place of JSON has to be thrown. This request does reach the server, unlike the
  // overlong one below.
  contesta = 'No puedo ayudar con eso'
  await expect(preguntarIA(pregunta)).rejects.toThrow()
  await expect(preguntarIA({ ...pregunta, texto: 'x'.repeat(200_001) })).rejects.toThrow('en partes')
  const gastar = (clave: string, veces: number) =>
    local.servidor.base.consultar(
      `insert into privado.intentos (clave, veces) values ($1, $2)
       on conflict (clave) do update set veces = excluded.veces`,
      [clave, veces],
    )
  // These two counters, at 5000 and 20, give a quiet null. The company's own, at 200, throws even
  // while they stay full.
  await gastar('ia de nuevas', 5000)
  await gastar(`ia de nueva ${casa.empresa}`, 20)
  expect(await preguntarIA(pregunta)).toBeNull()
  await gastar(`ia ${casa.empresa}`, 200)
  await expect(preguntarIA(pregunta)).rejects.toThrow('Se acabaron las consultas de hoy')
  // The good answer and the prose one. Overlong and over-quota questions were stopped before being
  // sent.
  expect(preguntas).toHaveLength(2)
})

test('without a provider the days tell their story themselves, to whoever runs the restaurant', async () => {
  const explicar = async (quien: Persona, days: unknown) => {
    const { servidor, cuentas } = local
    const respuesta = await fetch(`${servidor.url}/functions/v1/sales-insight`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${await servidor.token(cuentas[quien])}`,
        apikey: servidor.claves.publica,
      },
      body: JSON.stringify({ periodo: 'los últimos 30 días', days }),
    })
    return (await respuesta.json()) as Record<string, unknown>
  }
  const dia = (d: number, v: number, mas = {}) => ({
    d: `2026-02-${d}`,
    v,
    n: 9,
    promo: false,
    pay: false,
    flaca: false,
    wknd: false,
    hol: null,
    ...mas,
  })
  const dias = [
    dia(10, 100, { rain: 0 }),
    dia(11, 100, { rain: 0 }),
    dia(12, 50, { rain: 8 }),
    dia(13, 50, { rain: 8 }),
    dia(14, 300, { hol: 'San Valentín', wknd: true }),
  ]
  // The five days sell 600, on average 120: 300 is 150% above and 50 is 58% below. The first two
  // average 100 and the last three 133, hence 33%. Rainy days sell 50 against 100 on dry ones,
  // with the holiday left out.
  expect(await explicar('admin', dias)).toEqual({
    narrative:
      'Tus ventas van subiendo: la segunda mitad de estos días vendió 33% más que la primera. Tu mejor día fue el sábado 14 de febrero (San Valentín), 150% arriba de un día promedio; el más flojo, el viernes 13 de febrero (llovió), 58% abajo. Lo que más pesó: la lluvia (-50%).',
  })
  // Four days are too few for a story, which is an empty text and no error.
  expect(await explicar('admin', dias.slice(1))).toEqual({ narrative: '' })
  expect(await explicar('admin', [{ d: 'ayer' }])).toMatchObject({ error: 'No se entienden los días' })
  expect(await explicar('encargado', dias)).toMatchObject({ error: 'No tienes permiso para esto' })
})
