// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { type Campana, estaCompleta } from '@/ordering/push/Campana.ts'
import { useEnvioDeCampana } from '@/ordering/push/useEnvioDeCampana.ts'

/**
 * The spaces around the title show that it is trimmed before sending. The branch is set although
 * the notice goes to all, so a case can switch to "branch" by changing the destination alone.
 */
const campana: Campana = {
  titulo: ' Hoy 2x1 ',
  mensaje: 'Ven',
  destino: 'all',
  sucursal: 'b1',
  pagina: '/promociones',
}

// Blank text counts as missing, and a branch is required only when the destination is one.
test.each([
  [{}, true],
  [{ titulo: '  ' }, false],
  [{ mensaje: '\n' }, false],
  [{ destino: 'branch' }, true],
  [{ destino: 'branch', sucursal: undefined }, false],
] as const)('with %j it can be sent: %s', (cambios, completa) => {
  expect(estaCompleta({ ...campana, ...cambios })).toBe(completa)
})

test('a campaign goes on under its key until everybody is reached, and the next one has another', async () => {
  const pedidos: { envio: string }[] = []
  // Three presses use up four answers: the first press takes two, because "faltan" makes it call
  // again and the 500 then ends it.
  const respuestas = [
    { sent: 200, faltan: true },
    Response.json({ error: 'No contesta' }, { status: 500 }),
    { sent: 230 },
    { sent: 230 },
  ]
  fingirBackend({
    'send-push': ({ cuerpo }) => {
      pedidos.push(cuerpo as { envio: string })
      return respuestas.shift()
    },
  })
  const { result } = renderHook(() => useEnvioDeCampana())
  const enviar = () => act(() => result.current.enviar(campana))
  expect(await enviar()).toMatchObject({ fallo: { mensaje: 'No contesta' } })
  expect(await enviar()).toMatchObject({ datos: { sent: 230 } })
  await enviar()
  expect(pedidos[0]).toMatchObject({
    title: 'Hoy 2x1',
    target: { type: 'all' },
    url: '/promociones',
    log: true,
  })
  // The failure keeps the key for the second press; its success drops it, so the third press gets
  // a new one though the content is the same.
  expect(pedidos.map(({ envio }) => envio === pedidos[0]?.envio)).toEqual([true, true, true, false])
})
