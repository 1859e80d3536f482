/*
 * Renders a domain's records as a page that works without scripts. Each record is a small form of
 * its own whose hidden fields repeat its type, name and value, and a last form adds a new one. All
 * of them post to the page's own address, where the handler in dns.ts tells them apart by
 * `borrar`.
 */
import { html } from 'hono/html'
import type { HtmlEscapedString } from 'hono/utils/html'
import type { Registro } from './dns.ts'

/** The page on which somebody who tries the demo writes a domain's records, as in the panel of a provider. */
export function paginaDeRegistros(
  dominio: string,
  registros: readonly Registro[],
): HtmlEscapedString | Promise<HtmlEscapedString> {
  const corto = (nombre: string) => nombre.slice(0, -dominio.length - 1) || '@'
  // Deleting relies on the hidden fields matching a stored record exactly. `borrar` travels just
  // when its button is pressed.
  return html`<!doctype html>
<html lang="es">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>DNS de prueba · ${dominio}</title>
    <style>
      :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif; }
      body { margin: 0 auto; max-width: 40rem; padding: 2rem 1.25rem; }
      form { border-top: 1px solid #8886; display: flex; flex-wrap: wrap; gap: 0.5rem; padding: 0.75rem 0; }
      input, select, button { border: 1px solid #8889; border-radius: 0.5rem; font: inherit; min-height: 44px;
        padding: 0 0.75rem; }
      input[name='valor'] { flex: 1 1 14rem; }
      p { overflow-wrap: anywhere; flex: 1 1 14rem; margin: 0; }
    </style>
  </head>
  <body>
    <h1>${dominio}</h1>
    <p>Registros de prueba: solo los ve este servidor.</p>
    ${registros.map(
      ({ nombre, tipo, valor }) => html`<form method="post">
        <p><b>${tipo}</b> ${corto(nombre)} → ${valor}</p>
        <input type="hidden" name="tipo" value="${tipo}" />
        <input type="hidden" name="nombre" value="${corto(nombre)}" />
        <input type="hidden" name="valor" value="${valor}" />
        <button name="borrar" value="si">Borrar</button>
      </form>`,
    )}
    <form method="post">
      <select name="tipo" aria-label="Tipo">
        <option>CNAME</option>
        <option>TXT</option>
        <option>A</option>
        <option>AAAA</option>
      </select>
      <input name="nombre" placeholder="Nombre / Host" aria-label="Nombre / Host" />
      <input name="valor" placeholder="Valor / Destino" aria-label="Valor / Destino" required />
      <button>Agregar registro</button>
    </form>
  </body>
</html>`
}
