import type { ArchivoBorrador, ImagenIA } from '../_comun/BorradorIA.ts'

/**
 * Photos that nobody has looked at with a description: what their file is called, if it speaks of what the restaurant sells, as
 * "tacos-al-pastor (2).jpg" does. "Descarga" and "Received" are said to nobody. Those of food come first.
 */
export function nombrarFotos(
  imagenes: readonly ImagenIA[],
  archivos: readonly ArchivoBorrador[],
  seVende: readonly string[],
  restaurante: string,
): readonly ImagenIA[] {
  const conocidas = new Set(seVende.flatMap(raices))
  const deComida: ImagenIA[] = []
  const demas: ImagenIA[] = []
  for (const imagen of imagenes) {
    const archivo = archivos.find(({ ruta }) => ruta === imagen.archivo)?.nombre ?? ''
    const palabras = archivo
      .replace(/\.[a-z\d]+$/i, '')
      .replace(/[^\p{L}]+/gu, ' ')
      .trim()
    const suyas = raices(palabras)
    const dice = suyas.some((raiz) => raiz.length > 2) && suyas.every((raiz) => conocidas.has(raiz))
    if (imagen.alt) demas.push(imagen)
    else if (dice) {
      deComida.push({ ...imagen, alt: palabras.charAt(0).toUpperCase() + palabras.slice(1).toLowerCase() })
    } else demas.push({ ...imagen, alt: `Una foto de ${restaurante}` })
  }
  return [...deComida, ...demas]
}

/** The words of a name, the same for one and for several. */
const raices = (texto: string): readonly string[] =>
  texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter(Boolean)
    .map((palabra) => palabra.replace(/e?s$/, ''))
