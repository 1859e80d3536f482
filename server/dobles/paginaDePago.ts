/*
 * Turns a payment session's current state into an HTML page and changes nothing itself. An open
 * session gets a form that posts back to the page's own address, with a choice of when the notice
 * goes out. A paid one shows what was returned and the way back, and an expired one just the
 * cancel link.
 */
import { html } from 'hono/html'
import type { HtmlEscapedString } from 'hono/utils/html'
import type { SesionDeTarjeta } from './tarjetas.ts'

/**
 * The first word of each pair is sent as `aviso` and compared in the payment handler of
 * tarjetas.ts, so both must change together. The first pair comes preselected.
 */
const AVISOS = [
  ['junto', 'Al mismo tiempo que tú'],
  ['doble', 'Dos veces'],
  ['tarde', 'Un minuto después'],
  ['nunca', 'Nunca'],
] as const

/** The page on which somebody pays without money. */
export function paginaDePago(
  { amount_total, currency, status, success_url, cancel_url }: SesionDeTarjeta,
  concepto: string,
  devuelto: number,
): HtmlEscapedString | Promise<HtmlEscapedString> {
  const formato = new Intl.NumberFormat('es-MX', { style: 'currency', currency })
  // Amounts arrive in the currency's smallest unit, and the formatter tells how many decimals that
  // means: with two, 12550 becomes 125.50; with none, 500 stays 500.
  const escribir = (monedas: number) =>
    formato.format(monedas / 10 ** (formato.resolvedOptions().maximumFractionDigits ?? 2))
  const monto = escribir(amount_total)
  // `html` escapes inserted texts but takes nested `html` pieces as markup. When nothing was
  // returned, `devuelto > 0 &&` yields false, which prints nothing.
  return html`<!doctype html>
<html lang="es">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>Pago de prueba</title>
    <style>
      :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif; }
      body { margin: 0 auto; max-width: 26rem; padding: 2rem 1.25rem; }
      strong { display: block; font-size: 2.5rem; font-variant-numeric: tabular-nums; line-height: 1.2; }
      fieldset { border: 1px solid #8886; border-radius: 0.75rem; margin: 1.5rem 0; padding: 0.5rem 1rem; }
      label { align-items: center; display: flex; gap: 0.75rem; min-height: 44px; }
      button, a { border-radius: 0.75rem; box-sizing: border-box; display: block; font: inherit; padding: 0.75rem;
        text-align: center; width: 100%; }
      button { background: #1d4ed8; border: 0; color: #fff; cursor: pointer; font-weight: 600; }
      a { color: inherit; margin-top: 0.5rem; }
    </style>
  </head>
  <body>
    <p>Pago de prueba: no se cobra nada.</p>
    <h1><small>${concepto}</small> <strong>${monto}</strong></h1>
    ${
      status === 'open'
        ? html`<form method="post">
            <fieldset>
              <legend>El aviso al restaurante llega</legend>
              ${AVISOS.map(
                ([valor, nombre], i) =>
                  html`<label><input type="radio" name="aviso" value="${valor}" ${i === 0 ? 'checked' : ''} />${nombre}</label>`,
              )}
            </fieldset>
            <button>Pagar ${monto}</button>
          </form>
          <a href="${cancel_url}">Cancelar y volver</a>`
        : status === 'complete'
          ? html`<p>Ya se pagó.</p>${devuelto > 0 && html`<p>Devuelto: ${escribir(devuelto)}</p>`}<a href="${success_url}">Volver al restaurante</a>`
          : html`<p>Esta página ya venció.</p><a href="${cancel_url}">Volver al restaurante</a>`
    }
  </body>
</html>`
}
