/**
 * Gives the content type of a served file from the end of its name, with a plain byte stream for
 * whatever the table lacks.
 */
const TIPOS: Readonly<Record<string, string>> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  mjs: 'text/javascript; charset=utf-8',
  css: 'text/css; charset=utf-8',
  json: 'application/json; charset=utf-8',
  map: 'application/json; charset=utf-8',
  webmanifest: 'application/manifest+json',
  svg: 'image/svg+xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  gif: 'image/gif',
  ico: 'image/x-icon',
  woff: 'font/woff',
  woff2: 'font/woff2',
  ttf: 'font/ttf',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  txt: 'text/plain; charset=utf-8',
  xml: 'application/xml',
}

export function mimeDe(archivo: string): string {
  const extension = archivo.slice(archivo.lastIndexOf('.') + 1).toLowerCase()
  // Object.hasOwn keeps a name such as "x.constructor" from finding what every object inherits.
  return (Object.hasOwn(TIPOS, extension) && TIPOS[extension]) || 'application/octet-stream'
}
