/*
 * Keeps payment sessions and refunds in memory and answers for them over HTTP. A caller with the
 * key creates a session and gets the address of its page; a person pays there, which completes the
 * session, gives it a `payment_intent` and sends a signed notice through `avisar`. Refunds then
 * find the session by that `payment_intent`. The maps share the same objects, so a change made by
 * one route is seen by the others.
 */
import { createHmac, randomBytes } from 'node:crypto'
import { type Context, Hono } from 'hono'
import type { LlavesDePrueba } from './llavesDePrueba.ts'
import { paginaDePago } from './paginaDePago.ts'

/** A payment page, with the card service's own names for what it tells about one. */
export interface SesionDeTarjeta {
  readonly id: string
  readonly object: 'checkout.session'
  /**
   * Starts as open and moves once, to complete or to expired; no route leads back.
   */
  status: 'open' | 'complete' | 'expired'
  payment_status: 'paid' | 'unpaid'
  amount_total: number
  readonly currency: string
  readonly client_reference_id: string | null
  readonly success_url: string
  readonly cancel_url: string
  /**
   * In seconds, unlike `Date.now()`.
   */
  readonly expires_at: number
  /**
   * Null until somebody pays; refunds look the session up by it.
   */
  payment_intent: string | null
  /**
   * Null as soon as the page can no longer be paid.
   */
  url: string | null
}

interface Devolucion {
  readonly id: string
  readonly object: 'refund'
  readonly status: 'succeeded'
  readonly payment_intent: string
  /** In the smallest coin. */
  readonly amount: number
  readonly metadata: { readonly devolucion: string | null }
}

interface Guardada {
  readonly sesion: SesionDeTarjeta
  /**
   * Taken from the `stripe-account` header and repeated in the notice as `account`; null leaves
   * that field out.
   */
  readonly cuenta: string | null
  readonly concepto: string
  readonly devoluciones: Devolucion[]
}

interface Opciones extends LlavesDePrueba {
  /** Brings a signed notice to the project, as the service does. */
  readonly avisar: (cuerpo: string, firma: string) => Promise<unknown>
  /** How long a late notice takes. */
  readonly tardanzaMs?: number
}

const devueltoDe = ({ devoluciones }: Guardada): number =>
  devoluciones.reduce((suma, { amount }) => suma + amount, 0)

/**
 * In seconds, like `expires_at`.
 */
const MEDIA_HORA = 30 * 60
const secreto = () => randomBytes(18).toString('base64url')

/** The header by which a notice shows where it comes from. */
export const firmarAviso = (cuerpo: string, firma: string, segundo = Math.floor(Date.now() / 1000)): string =>
  `t=${segundo},v1=${createHmac('sha256', firma).update(`${segundo}.${cuerpo}`).digest('hex')}`

/**
 * Stands in for the card service where the installation has no account with it: speaks the same protocol, takes no money,
 * and shows a page on which a person pays or gives up. It forgets everything when the server ends.
 */
export function crearDobleDeTarjetas({ llave, firma, avisar, tardanzaMs = 60_000 }: Opciones): Hono {
  const sesiones = new Map<string, Guardada>()
  // By idempotency key. It holds the session itself, so a repeated request gets its present state
  // and not a copy of the first answer.
  const repetidas = new Map<string, SesionDeTarjeta>()
  const devoluciones = new Map<string, Devolucion>()
  const app = new Hono()

  const rechazar = (c: Context, estado: 400 | 401 | 404, code: string) =>
    c.json({ error: { type: 'invalid_request_error', code, message: code } }, estado)

  // Has to be registered before the routes it guards, since Hono runs handlers in that order. The
  // `/pagar` pages stay outside: a person's browser has no key.
  app.use('/v1/*', async (c, seguir) =>
    c.req.header('authorization') === `Bearer ${llave}` ? seguir() : rechazar(c, 401, 'api_key_invalid'),
  )

  // By this an account is tried.
  app.get('/v1/balance', (c) => c.json({ object: 'balance', livemode: false }))

  app.post('/v1/checkout/sessions', async (c) => {
    const datos = new URLSearchParams(await c.req.text())
    const de = (nombre: string) => datos.get(nombre) ?? ''
    // Without a key a random one is used, so the request matches no earlier one.
    const clave = c.req.header('idempotency-key') ?? secreto()
    const anterior = repetidas.get(clave)
    if (anterior) return c.json(anterior)
    const ahora = Math.floor(Date.now() / 1000)
    const vence = Number(de('expires_at'))
    const monto = Number(de('line_items[0][price_data][unit_amount]'))
    // From half an hour to 48 halves, one day: at second 1,000,000, from 1,001,800 to 1,086,400. A
    // missing value counts as 0 and is refused.
    if (vence < ahora + MEDIA_HORA || vence > ahora + 48 * MEDIA_HORA) {
      return rechazar(c, 400, 'expires_at_invalid')
    }
    // A missing amount becomes 0 and fails here too. `success_url` must parse because the page's
    // address is built on it below.
    if (
      de('mode') !== 'payment' ||
      !Number.isInteger(monto) ||
      monto <= 0 ||
      !URL.canParse(de('success_url'))
    ) {
      return rechazar(c, 400, 'parameter_invalid')
    }
    const id = `cs_test_${secreto()}`
    // `url` joins the host of `success_url` with whatever stood before `/v1/` in the request's
    // path: `/dobles/tarjetas/v1/checkout/sessions` leads to `/dobles/tarjetas/pagar/` and the id.
    const sesion: SesionDeTarjeta = {
      id,
      object: 'checkout.session',
      status: 'open',
      payment_status: 'unpaid',
      amount_total: monto,
      currency: de('line_items[0][price_data][currency]').toLowerCase(),
      client_reference_id: datos.get('client_reference_id'),
      success_url: de('success_url'),
      cancel_url: de('cancel_url'),
      expires_at: vence,
      payment_intent: null,
      // This server answers on the host of every site.
      url: new URL(`${new URL(c.req.url).pathname.replace(/\/v1\/.*/, '')}/pagar/${id}`, de('success_url'))
        .href,
    }
    sesiones.set(id, {
      sesion,
      cuenta: c.req.header('stripe-account') ?? null,
      concepto: de('line_items[0][price_data][product_data][name]'),
      devoluciones: [],
    })
    repetidas.set(clave, sesion)
    return c.json(sesion)
  })

  // No timer ends a session: it expires when somebody next looks it up here. Routes that depend on
  // the status must therefore go through this function. A paid session is left as it is.
  const buscar = (id: string): Guardada | undefined => {
    const guardada = sesiones.get(id)
    if (guardada?.sesion.status === 'open' && guardada.sesion.expires_at * 1000 < Date.now()) {
      guardada.sesion.status = 'expired'
      guardada.sesion.url = null
    }
    return guardada
  }

  app.get('/v1/checkout/sessions/:id', (c) => {
    const guardada = buscar(c.req.param('id'))
    return guardada ? c.json(guardada.sesion) : rechazar(c, 404, 'resource_missing')
  })

  app.post('/v1/checkout/sessions/:id/expire', (c) => {
    const guardada = buscar(c.req.param('id'))
    if (!guardada) return rechazar(c, 404, 'resource_missing')
    if (guardada.sesion.status !== 'open') return rechazar(c, 400, 'session_not_open')
    guardada.sesion.status = 'expired'
    guardada.sesion.url = null
    return c.json(guardada.sesion)
  })

  // The check for an empty `cargo` matters: unpaid sessions hold null, and a null would match the
  // first of them.
  const deCargo = (cargo: string | null | undefined): Guardada | undefined =>
    cargo ? [...sesiones.values()].find(({ sesion }) => sesion.payment_intent === cargo) : undefined

  app.get('/v1/refunds', (c) => {
    const guardada = deCargo(c.req.query('payment_intent'))
    return guardada
      ? c.json({ object: 'list', data: guardada.devoluciones, has_more: false })
      : rechazar(c, 404, 'resource_missing')
  })

  app.post('/v1/refunds', async (c) => {
    const datos = new URLSearchParams(await c.req.text())
    const cargo = datos.get('payment_intent')
    const clave = c.req.header('idempotency-key') ?? secreto()
    const guardada = deCargo(cargo)
    if (!cargo || !guardada) return rechazar(c, 404, 'resource_missing')
    // Looked up before the sums, so that repeating a full refund returns that refund and not an
    // error.
    const anterior = devoluciones.get(clave)
    if (anterior) return c.json(anterior)
    // Of 1000 paid with 300 returned, 700 remain; without an `amount` all 700 go back. Nothing is
    // awaited from here to the push, so two simultaneous requests cannot return more than was
    // paid.
    const queda = guardada.sesion.amount_total - devueltoDe(guardada)
    const amount = Number(datos.get('amount') ?? queda)
    if (queda === 0) return rechazar(c, 400, 'charge_already_refunded')
    // Written as a negation so that NaN is refused as well.
    if (!(amount > 0 && amount <= queda)) return rechazar(c, 400, 'amount_too_large')
    const devolucion: Devolucion = {
      id: `re_${secreto()}`,
      object: 'refund',
      status: 'succeeded',
      payment_intent: cargo,
      amount,
      metadata: { devolucion: datos.get('metadata[devolucion]') },
    }
    guardada.devoluciones.push(devolucion)
    devoluciones.set(clave, devolucion)
    return c.json(devolucion)
  })

  app.get('/pagar/:id', (c) => {
    const guardada = buscar(c.req.param('id'))
    if (!guardada) return c.text('Esta página de pago ya no existe.', 404)
    c.header(
      'content-security-policy',
      "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'none'",
    )
    // Going back in the browser should ask for the page again, since its state may have changed.
    c.header('cache-control', 'no-store')
    return c.html(paginaDePago(guardada.sesion, guardada.concepto, devueltoDe(guardada)))
  })

  app.post('/pagar/:id', async (c) => {
    const guardada = buscar(c.req.param('id'))
    if (!guardada) return c.text('Esta página de pago ya no existe.', 404)
    const { sesion, cuenta } = guardada
    const formulario = new URLSearchParams(await c.req.text())
    // A second submission finds the session complete, sends no further notice and is just
    // redirected.
    if (sesion.status === 'open') {
      Object.assign(sesion, {
        status: 'complete',
        payment_status: 'paid',
        payment_intent: `pi_${secreto()}`,
        url: null,
        amount_total: Number(formulario.get('monto')) || sesion.amount_total,
      } satisfies Partial<SesionDeTarjeta>)
      // Written once, after the session has changed: a double notice carries the same event id and
      // the same text.
      const cuerpo = JSON.stringify({
        id: `evt_${secreto()}`,
        object: 'event',
        type: 'checkout.session.completed',
        ...(cuenta && { account: cuenta }),
        data: { object: sesion },
      })
      // Signs at the moment of sending, so a late notice bears its own time. The catch keeps a
      // failed delivery from becoming an unhandled rejection, as nobody awaits it.
      const enviar = () =>
        avisar(cuerpo, firmarAviso(cuerpo, firma)).catch((causa) =>
          console.error('The pretended card service could not bring its notice:', causa),
        )
      const aviso = formulario.get('aviso') ?? 'junto'
      // `unref` lets the process end without waiting for a late notice. `doble` sends in the next
      // branch and once more after it; an unknown word sends once.
      if (aviso === 'tarde') setTimeout(enviar, tardanzaMs).unref()
      else if (aviso !== 'nunca') void enviar()
      if (aviso === 'doble') void enviar()
    }
    return sesion.payment_status === 'paid'
      ? c.redirect(sesion.success_url, 303)
      : c.redirect(sesion.cancel_url, 303)
  })
  return app
}
