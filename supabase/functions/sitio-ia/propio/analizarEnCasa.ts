import type { ImagenIA } from '../../_comun/BorradorIA.ts'
import type { Analisis } from '../analizar.ts'
import type { ArchivoLeido, Encargo } from '../Encargo.ts'
import { coloresDeLogo } from './coloresDeLogo.ts'
import { COLORES, estiloPara } from './estiloPara.ts'
import { medidasDeImagen } from './medidasDeImagen.ts'

/** What can be told of logo and photos without anybody who sees them: colours, sizes and the names of the files. */
export function analizarEnCasa({ empresa, borrador }: Encargo, archivos: readonly ArchivoLeido[]): Analisis {
  const logo = archivos.find(({ tipo }) => tipo === 'logo')
  const delLogo = logo && coloresDeLogo(logo.datos)
  const { primary_color, secondary_color } = empresa.branding ?? {}
  const fotos = archivos.filter(({ tipo }) => tipo === 'foto')
  const portada = fotos.find(({ datos }) => esApaisada(datos)) ?? fotos[0]
  const deUso = (foto: ArchivoLeido, lugar: number) => {
    if (foto === portada) return 'hero'
    return lugar === fotos.findIndex((otra) => otra !== portada) ? 'historia' : 'galeria'
  }
  const imagenes = fotos.map(
    (foto, i): ImagenIA => ({
      archivo: foto.ruta,
      uso: deUso(foto, i),
      alt: queDice(foto.nombre) ?? `Una foto de ${empresa.name}`,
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

function esApaisada(datos: Uint8Array): boolean {
  const medidas = medidasDeImagen(datos)
  return medidas !== null && medidas.ancho > medidas.alto * 1.15
}

/** "tacos-al-pastor (2).jpg" tells what is to be seen, "IMG_2041.jpg" does not. */
function queDice(nombre: string): string | null {
  const palabras = nombre
    .replace(/\.[a-z\d]+$/i, '')
    .replace(/[^\p{L}]+/gu, ' ')
    .trim()
  const deCamara = /^(img|dsc|dscn|pxl|foto|photo|image|imagen|whatsapp|captura|screenshot|vid|p)\b/i
  if (palabras.length < 4 || deCamara.test(palabras)) return null
  return palabras.charAt(0).toUpperCase() + palabras.slice(1)
}
