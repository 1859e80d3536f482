export type RedSocial = 'instagram' | 'facebook' | 'tiktok'

interface DatosRed {
  nombre: string
  /** Where its profiles live; the first one is the network's main domain. */
  dominios: readonly [string, ...string[]]
  perfil(usuario: string): string
}

export const REDES_SOCIALES: Readonly<Record<RedSocial, DatosRed>> = {
  instagram: {
    nombre: 'Instagram',
    dominios: ['instagram.com'],
    perfil: (usuario) => `https://instagram.com/${usuario}`,
  },
  facebook: {
    nombre: 'Facebook',
    dominios: ['facebook.com', 'fb.com'],
    perfil: (usuario) => `https://facebook.com/${usuario}`,
  },
  tiktok: {
    nombre: 'TikTok',
    dominios: ['tiktok.com'],
    perfil: (usuario) => `https://www.tiktok.com/@${usuario}`,
  },
}
