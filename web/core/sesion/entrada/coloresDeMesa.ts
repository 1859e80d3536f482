import type { MarcaEmpresa } from '@/core/empresa/Empresa.ts'
import { mezclarColores, normalizarHex } from '@/core/tema/color.ts'
import { colorLegible } from '@/core/tema/contraste.ts'
import { COLORES_POR_OMISION } from '@/core/tema/TemaSitio.ts'

/** The colours of the table drawn beside the sign-in, and of the words on it. */
export interface ColoresDeMesa {
  /** The table top, as a CSS background. White text reads on all of it. */
  readonly mesa: string
  readonly sombra: string
  readonly loza: string
  readonly plato: string
  readonly guarnicion: string
  readonly salsa: string
  /** The highlighted word. */
  readonly realce: string
}

export const MESA_DE_LA_PLATAFORMA: ColoresDeMesa = {
  mesa: `radial-gradient(circle at 100% 0, #ff7a4538, transparent 55%),
    radial-gradient(circle at 0 100%, #2ec4a62e, transparent 45%), #16213a`,
  sombra: '#0c1324',
  loza: '#eef0ee',
  plato: '#ff7a45',
  guarnicion: '#2ec4a6',
  salsa: '#ffd2be',
  realce: '#ff7a45',
}

/** Less than text needs: these are shapes, and must only stand out from the table top. */
const CONTRASTE_DE_FORMA = 2.4

/** Sets the table in a restaurant's colours, whatever they are: pale yellow and black too. */
export function coloresDeMesa({ primary_color, secondary_color }: MarcaEmpresa): ColoresDeMesa {
  const primario = normalizarHex(primary_color) ?? COLORES_POR_OMISION.primario
  const secundario = normalizarHex(secondary_color) ?? COLORES_POR_OMISION.acento
  const mesa = colorLegible(primario, '#ffffff', 7.5)
  const sombra = mezclarColores(mesa, '#0a0a0f', 0.6)
  const claro = mezclarColores(primario, '#ffffff', 0.55)
  return {
    mesa: `linear-gradient(155deg, ${mesa}, ${sombra} 90%)`,
    sombra,
    loza: mezclarColores(primario, '#fffaf0', 0.92),
    plato: colorLegible(primario, sombra, CONTRASTE_DE_FORMA),
    guarnicion: colorLegible(secundario, sombra, CONTRASTE_DE_FORMA),
    salsa: claro,
    realce: colorLegible(claro, [mesa, sombra]),
  }
}
