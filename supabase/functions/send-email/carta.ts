/**
 * Builds a promotional letter from a restaurant's details and a message, as HTML and as plain text
 * with the same content. Brand and contact values arrive as unknown, so the colour and the logo
 * are checked before use, with a default colour or the restaurant's name in their place. Texts and
 * addresses pass through escapar on their way into the HTML, while the plain version takes them as
 * they are. Both versions carry the link for leaving the promotions.
 */
export interface Restaurante {
  readonly nombre: string
  readonly marca: { readonly logo_url?: unknown; readonly primary_color?: unknown }
  readonly contacto: { readonly address?: unknown; readonly phone?: unknown }
  /** Where the restaurant's public site begins. */
  readonly sitio: string
}

interface Contenido {
  readonly titulo: string
  readonly mensaje: string
  readonly baja: string
}

const LETRA = "-apple-system, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif"
const SIN_COLOR = '#111111'

/** A letter in the restaurant's design, once for mail programs that show it and once as plain text. */
export function escribirCarta(
  { nombre, marca, contacto, sitio }: Restaurante,
  { titulo, mensaje, baja }: Contenido,
): { readonly html: string; readonly texto: string } {
  // The colour goes into a style attribute without escaping, so only # and six hex digits pass; a
  // short form such as #abc falls back to the default.
  const color = /^#[0-9a-f]{6}$/i.test(String(marca.primary_color)) ? String(marca.primary_color) : SIN_COLOR
  const logo = urlDeLogo(marca.logo_url, sitio)
  // Missing contact details are dropped here, so the footer shows no stray separators.
  const datos = [nombre, contacto.address, contacto.phone].filter(Boolean).map(String)
  // Blank lines separate paragraphs and single line ends become breaks: "a\nb\n\nc" gives two
  // paragraphs, the first with a break. Escaping must come before the breaks are put in, or their
  // tags would be shown as text.
  const parrafos = mensaje
    .split(/\n\s*\n/)
    .map((uno) => `<p style="margin:0 0 16px">${escapar(uno).replaceAll('\n', '<br>')}</p>`)
  const html = `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light">
<title>${escapar(titulo)}</title>
</head>
<body style="margin:0;background:#f4f3f1;font-family:${LETRA};color:#1c1b1a">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0"><tr><td align="center" style="padding:24px 12px">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0" style="max-width:560px;background:#ffffff;border-radius:16px;overflow:hidden">
<tr><td style="height:6px;background:${color};font-size:0">&nbsp;</td></tr>
<tr><td align="center" style="padding:32px 32px 0"><a href="${escapar(sitio)}" style="color:#1c1b1a;text-decoration:none;font-size:20px;font-weight:700">${
    logo
      ? `<img src="${escapar(logo)}" alt="${escapar(nombre)}" height="72" style="height:72px;width:auto;max-width:240px;border:0">`
      : escapar(nombre)
  }</a></td></tr>
<tr><td style="padding:28px 32px 20px;font-size:16px;line-height:1.6;word-break:break-word;overflow-wrap:anywhere">
<h1 style="margin:0 0 16px;font-size:26px;line-height:1.25">${escapar(titulo)}</h1>
${parrafos.join('\n')}
</td></tr>
</table>
<p style="max-width:520px;margin:20px auto 0;font-size:13px;line-height:1.6;color:#5f5c58">${datos.map(escapar).join(' · ')}<br>
Recibes este correo porque eres cliente de ${escapar(nombre)}.<br>
<a href="${escapar(baja)}" style="color:#5f5c58">Ya no quiero promociones</a></p>
</td></tr></table>
</body>
</html>`
  // Nothing is escaped here, since entities would be read literally in plain text.
  const texto = [titulo, mensaje, datos.join(' · '), `Si ya no quieres promociones: ${baja}`].join('\n\n')
  return { html, texto }
}

/**
 * Pictures are stored by their path at the backend. Only a server in the house knows itself by an address without
 * encryption, which leads nowhere from outside; it serves the site too.
 */
function urlDeLogo(logo: unknown, sitio: string): string | null {
  if (typeof logo !== 'string' || !logo) return null
  const backend = Deno.env.get('SUPABASE_URL') ?? ''
  // A full address ignores the base; a bare path is resolved against it. URL.parse gives null
  // instead of throwing when the two make no address.
  const url = URL.parse(logo, backend.startsWith('https:') ? backend : sitio)
  // Other schemes, such as data:, count as no logo, and the letter then shows the name.
  return url && /^https?:$/.test(url.protocol) ? url.href : null
}

const ENTIDADES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/**
 * One pass over the text, so the ampersand of an entity just put in is not escaped again. Both
 * kinds of quotes are covered because the results also stand inside attributes.
 */
const escapar = (texto: string): string => texto.replace(/[&<>"']/g, (letra) => ENTIDADES[letra] ?? letra)
