import type { ImagenIA } from '../../_comun/BorradorIA.ts'
import type { Analisis } from '../analizar.ts'
import type { ArchivoLeido, Encargo } from '../Encargo.ts'
import { coloresDeLogo } from './coloresDeLogo.ts'
import { COLORES, estiloPara } from './estiloPara.ts'
import { medidasDeImagen } from './medidasDeImagen.ts'

/** So wide a photo fills the first screen of a computer. */
const ANCHO_DE_PORTADA = 1000

/** What can be told of logo and photos without anybody who sees them: colours and sizes. */
export function analizarEnCasa({ empresa, borrador }: Encargo, archivos: readonly ArchivoLeido[]): Analisis {
  const logo = archivos.find(({ tipo }) => tipo === 'logo')
  const delLogo = logo && coloresDeLogo(logo.datos)
  const { primary_color, secondary_color } = empresa.branding ?? {}
  const fotos = archivos.filter(({ tipo }) => tipo === 'foto')
  const portadas = paraPortada(fotos)
  const imagenes = fotos.map(
    (foto): ImagenIA => ({
      archivo: foto.ruta,
      uso: portadas.includes(foto) ? 'hero' : 'galeria',
      alt: '',
      razon: '',
    }),
  )
  return {
    colores: delLogo ?? {
      ...COLORES[estiloPara(borrador.entradas).estilo],
      ...(esColor(primary_color) && { primario: primary_color }),
      ...(esColor(secondary_color) && { secundario: secondary_color }),
    },
    estilo: delLogo ? 'los colores salen de tu logo' : '',
    imagenes: logo
      ? [{ archivo: logo.ruta, uso: 'logo', alt: `Logo de ${empresa.name}`, razon: '' }, ...imagenes]
      : imagenes,
  }
}

const esColor = (valor: string | undefined): valor is string => /^#[\da-f]{6}$/i.test(valor ?? '')

/** The photos that may open the page: all that are wide enough, or else the widest. */
function paraPortada(fotos: readonly ArchivoLeido[]): readonly ArchivoLeido[] {
  const medidas = fotos.map((foto) => {
    const { ancho, alto } = medidasDeImagen(foto.datos) ?? { ancho: 0, alto: 0 }
    return { foto, ancho, apaisada: ancho > alto * 1.15 }
  })
  const anchas = medidas.filter(({ ancho, apaisada }) => apaisada && ancho >= ANCHO_DE_PORTADA)
  const apaisadas = medidas.filter(({ apaisada }) => apaisada)
  const [mayor] = (apaisadas.length > 0 ? apaisadas : medidas).toSorted((a, b) => b.ancho - a.ancho)
  return (anchas.length > 0 ? anchas : mayor ? [mayor] : []).map(({ foto }) => foto)
}
