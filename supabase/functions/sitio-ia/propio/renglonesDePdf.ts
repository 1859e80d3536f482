import { extractTextItems, getDocumentProxy } from 'npm:unpdf@3'
import { porColumnas, type Renglon } from './columnas.ts'

type Trozo = Awaited<ReturnType<typeof extractTextItems>>['items'][number][number]

const PAGINAS = 12

/** The lines of a PDF as they are read: a price at the right edge belongs to the dish at the left. */
export async function renglonesDePdf(datos: Uint8Array): Promise<readonly Renglon[]> {
  // The reader takes the bytes for itself.
  const pdf = await getDocumentProxy(datos.slice())
  try {
    const pages = Array.from({ length: Math.min(pdf.numPages, PAGINAS) }, (_, i) => i + 1)
    const { items } = await extractTextItems(pdf, { pages })
    return items.flatMap(renglonesDePagina)
  } finally {
    await pdf.loadingTask.destroy()
  }
}

function renglonesDePagina(trozos: readonly Trozo[]): readonly Renglon[] {
  const renglones: Trozo[][] = []
  for (const trozo of trozos.filter(({ str }) => str.trim()).toSorted((a, b) => b.y - a.y)) {
    const ultimo = renglones.at(-1)
    if (ultimo?.[0] && ultimo[0].y - trozo.y < trozo.fontSize / 2) ultimo.push(trozo)
    else renglones.push([trozo])
  }
  return porColumnas(
    renglones.map((renglon) =>
      renglon
        .toSorted((a, b) => a.x - b.x)
        .map(({ str, x, width, fontSize }) => ({
          texto: str.trim(),
          desde: x,
          hasta: x + width,
          alto: fontSize,
          certeza: 100,
        })),
    ),
  )
}
