import { Hono } from 'hono'

/** A payment, with the service's own names. What else it holds is passed on as it is. */
export interface PagoDePrueba {
  readonly id: number | string
  readonly date_created: string
  readonly collector_id: number | string
  readonly payer: { readonly id: number | string | null }
}

interface CuentaDePrueba {
  readonly yo: number | string
  readonly pagos: readonly PagoDePrueba[]
}

/**
 * Stands in for the service of the card terminals and of the restaurants' own cards: answers the same questions about
 * payments that `leer` gives for a key, or null where it knows none.
 */
export function crearDobleDeCobros(leer: (llave: string) => Promise<CuentaDePrueba | null>): Hono {
  const app = new Hono()
  const cuentaDe = (autorizacion = '') => leer(autorizacion.replace(/^Bearer /, ''))
  const rechazo = { message: 'invalid access token', error: 'unauthorized', status: 401 }

  app.get('/users/me', async (c) => {
    const cuenta = await cuentaDe(c.req.header('authorization'))
    return cuenta ? c.json({ id: cuenta.yo }) : c.json(rechazo, 401)
  })

  app.get('/v1/payments/search', async (c) => {
    const cuenta = await cuentaDe(c.req.header('authorization'))
    if (!cuenta) return c.json(rechazo, 401)
    const de = (nombre: string) => c.req.query(nombre) ?? ''
    const [desde, hasta] = [de('begin_date'), de('end_date')].map(Date.parse) as [number, number]
    const [limit, offset] = [Number(de('limit')) || 30, Number(de('offset'))]
    const hallados = cuenta.pagos
      .filter(({ date_created }) => Date.parse(date_created) >= desde && Date.parse(date_created) <= hasta)
      .filter(({ collector_id }) => !de('collector.id') || String(collector_id) === de('collector.id'))
      .filter(({ payer }) => !de('payer.id') || String(payer.id) === de('payer.id'))
      .sort((a, b) => Date.parse(a.date_created) - Date.parse(b.date_created))
    return c.json({
      paging: { total: hallados.length, limit, offset },
      results: hallados.slice(offset, offset + limit),
    })
  })
  return app
}
