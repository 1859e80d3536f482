/** Widths in which the media library keeps every photo. */
export const ANCHOS_FOTO_SITIO = [640, 1280, 2400] as const

const SUFIJO = /-(?:640|1280|2400)(\.(?:webp|jpg)(?:\?.*)?)$/

/** The same photo in another width; pictures from elsewhere have only one. */
export function urlFotoAncho(url: string, ancho: (typeof ANCHOS_FOTO_SITIO)[number]): string {
  return url.replace(SUFIJO, `-${ancho}$1`)
}

/** Lets the browser choose among the widths; nothing for pictures from elsewhere. */
export function srcsetFoto(url: string): string | undefined {
  if (!SUFIJO.test(url)) return undefined
  return ANCHOS_FOTO_SITIO.map((ancho) => `${urlFotoAncho(url, ancho)} ${ancho}w`).join(', ')
}
