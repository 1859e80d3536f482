// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { CLAVE_SESION, fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { destinatariosCorreo } from '@/ordering/correo/destinatariosCorreo.ts'
import {
  avisarDeTrunco,
  detenerCorreoMasivo,
  enviarCorreoMasivo,
  envioTrunco,
} from '@/ordering/correo/envioMasivo.ts'
import { avisar } from '@/ui/avisos.tsx'

beforeEach(() => localStorage.clear())

test('whoever can be written to and has not refused is written to', () => {
  const clientes = [
    ' ana@correo.test ',
    'eva@correo.test',
    'luz@correo',
    'a@b@correo.test',
    null,
    'rosa@correo.test',
    'Eva@correo.test',
  ].map((email, id) => ({ id: String(id), phone: '', email }))
  expect(destinatariosCorreo({ clientes, negados: [{ phone: '', email: 'eva@correo.test' }] })).toEqual([
    { id: '0', correo: 'ana@correo.test' },
    { id: '5', correo: 'rosa@correo.test' },
  ])
})

interface Pedido {
  readonly to: string
  readonly envio: string
}

test('a mail goes to one after the other, and one that was cut short goes on under its key', async () => {
  let pedidos: Pedido[] = []
  let contestar: (pedido: Pedido) => unknown = () => ({ ok: true })
  fingirBackend({
    'send-email': ({ cuerpo }) => {
      pedidos.push(cuerpo as Pedido)
      return contestar(cuerpo as Pedido)
    },
  })
  vi.spyOn(console, 'error').mockReturnValue()
  const carta = { asunto: 'Hoy', mensaje: 'Ven' }
  const gente = ['a', 'b', 'c'].map((id) => ({ id, correo: `${id}@correo.test` }))
  const enviar = async () => {
    pedidos = []
    const resultado = await enviarCorreoMasivo(carta, gente)
    expect(pedidos.map(({ to }) => to)).toEqual(gente.map(({ correo }) => correo))
    return { ...resultado, envio: pedidos[0]?.envio }
  }

  // The line breaks at the second: nobody knows whether that letter went out.
  contestar = ({ to }) => {
    if (to === 'b@correo.test') throw new TypeError('Failed to fetch')
    return { ok: true }
  }
  const cortado = await enviar()
  expect(cortado).toMatchObject({ sent: 2, failed: 1, total: 3 })
  expect(envioTrunco()).toMatchObject({ ...carta, faltan: 1 })

  // Another tab may be at it still. Later it is offered to the same customers, wherever the person works then.
  const alerta = vi.spyOn(avisar, 'alerta').mockReturnValue(undefined)
  avisarDeTrunco()
  expect(alerta).not.toHaveBeenCalled()
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 60_000)
  avisarDeTrunco()
  vi.mocked(Date.now).mockRestore()
  pedidos = []
  contestar = ({ to }) => {
    if (to === 'c@correo.test') throw new TypeError('Failed to fetch')
    return { ok: true }
  }
  alerta.mock.lastCall?.[1]?.accion?.alPulsar()
  await vi.waitFor(() => expect(pedidos).toHaveLength(3))
  await vi.waitFor(() => expect(alerta.mock.lastCall?.[0]).toBe('Envío masivo completado'))
  expect(pedidos.map(({ envio }) => envio)).toEqual([cortado.envio, cortado.envio, cortado.envio])

  // A refusal is an answer: the list has come to its end, and the next press is another mail.
  contestar = ({ to }) =>
    to === 'b@correo.test' ? Response.json({ error: 'No' }, { status: 400 }) : { ok: true }
  const seguido = await enviar()
  expect(seguido).toMatchObject({ failed: 1, envio: cortado.envio })
  expect(envioTrunco()).toBeNull()

  // Unless it is pressed again where it has just failed: then it is the same one for the rest.
  const fallido = await enviarCorreoMasivo(carta, gente)
  expect([...(fallido?.llegaron ?? [])]).toEqual(['a', 'c'])
  pedidos = []
  await enviarCorreoMasivo(carta, gente.slice(1, 2), fallido)
  expect(pedidos.map(({ to, envio }) => [to, envio])).toEqual([['b@correo.test', fallido?.envio]])

  // The day's mails are used up: the others get theirs when it goes on.
  contestar = ({ to }) =>
    to === 'b@correo.test'
      ? Response.json({ error: 'Mañana', code: 'sin_cupo' }, { status: 400 })
      : { ok: true }
  expect(await enviarCorreoMasivo(carta, gente)).toMatchObject({ sent: 1, failed: 0, total: 3 })
  expect(alerta.mock.lastCall).toEqual(['El correo llegó a 1 de 3 clientes', { descripcion: 'Mañana' }])
  expect(envioTrunco()).toMatchObject({ faltan: 2 })
  contestar = () => ({ ok: true })
  await enviar()

  // Whoever has seen a slip in it keeps it from the rest: nobody is asked to go on. Sent again all the same, it is no other mail.
  contestar = () => {
    detenerCorreoMasivo()
    return { ok: true }
  }
  const detenida = await enviarCorreoMasivo(carta, gente)
  expect(detenida).toMatchObject({ sent: 1, failed: 0, total: 3 })
  alerta.mockClear()
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 60_000)
  avisarDeTrunco()
  vi.mocked(Date.now).mockRestore()
  expect(alerta).not.toHaveBeenCalled()
  contestar = () => ({ ok: true })
  expect((await enviar()).envio).toBe(detenida?.envio)
  expect(envioTrunco()).toBeNull()

  const [otro, segundoToque] = await Promise.all([enviar(), enviarCorreoMasivo(carta, gente)])
  expect(otro.envio).not.toBe(cortado.envio)
  expect(segundoToque).toBeNull()

  // Its sender signs out, and a cashier comes: under her account it would be refused for everybody, and sent twice to some.
  guardarSesion(sesionDe('ada'))
  contestar = () => {
    guardarSesion(sesionDe('carla'))
    return { ok: true }
  }
  expect(await enviarCorreoMasivo(carta, gente)).toBeNull()
  expect(envioTrunco()).toMatchObject({ faltan: 2 })
  localStorage.removeItem(CLAVE_SESION)

  // Nobody has gone on with it for days: the customers' addresses leave the device.
  contestar = () => {
    throw new TypeError('Failed to fetch')
  }
  await enviar()
  expect(localStorage).toHaveLength(2)
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3 * 86_400_000)
  avisarDeTrunco()
  expect(localStorage).toHaveLength(0)
})
