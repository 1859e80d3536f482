import { Buffer } from 'node:buffer'
import { porColumnas, type Renglon } from './columnas.ts'
import { esAbrible } from './medidasDeImagen.ts'

const PACIENCIA_MS = 40_000
/** The reader stays for the next photo of the same menu, and not for the night. */
const OCIO_MS = 20_000

/** What is used of tesseract.js. Its own types would have the hosted service look for the whole package. */
interface Lector {
  recognize(
    foto: Buffer,
    opciones: object,
    salida: { blocks: true },
  ): Promise<{ data: { blocks: Bloque[] | null } }>
  setParameters(parametros: object): Promise<unknown>
  terminate(): Promise<unknown>
}
interface Bloque {
  readonly paragraphs: readonly { readonly lines: readonly { readonly words: readonly Palabra[] }[] }[]
}
interface Palabra {
  readonly text: string
  readonly confidence: number
  readonly bbox: { readonly x0: number; readonly x1: number; readonly y0: number; readonly y1: number }
}

let lector: Promise<Lector> | undefined
let despedida: ReturnType<typeof setTimeout> | undefined
/** One photo at a time: reading takes a whole core, and the tills next door need theirs. */
let turno: Promise<unknown> = Promise.resolve()

/** The lines of text on a photo. Nobody reads them where the reader cannot be loaded, as on the hosted service. */
export function renglonesDeFoto(foto: Uint8Array): Promise<readonly Renglon[]> {
  if (!esAbrible(foto)) return Promise.resolve([])
  const lectura = turno.then(() => leer(foto))
  turno = lectura.catch(() => {})
  return lectura
}

async function leer(foto: Uint8Array): Promise<readonly Renglon[]> {
  clearTimeout(despedida)
  lector ??= abrir()
  let reloj: ReturnType<typeof setTimeout> | undefined
  try {
    const actual = await lector
    const vencido = new Promise<never>((_, fallo) => {
      reloj = setTimeout(() => fallo(new Error('A photo took too long to read')), PACIENCIA_MS)
    })
    const { data } = await Promise.race([actual.recognize(Buffer.from(foto), {}, { blocks: true }), vencido])
    despedida = setTimeout(cerrar, OCIO_MS)
    const lineas = (data.blocks ?? []).flatMap(({ paragraphs }) => paragraphs.flatMap(({ lines }) => lines))
    return porColumnas(
      lineas.map(({ words }) =>
        words.map(({ text, confidence, bbox }) => ({
          texto: text,
          desde: bbox.x0,
          hasta: bbox.x1,
          alto: bbox.y1 - bbox.y0,
          certeza: confidence,
        })),
      ),
    )
  } catch (causa) {
    console.warn('[sitio-ia]', causa)
    cerrar()
    return []
  } finally {
    clearTimeout(reloj)
  }
}

async function abrir(): Promise<Lector> {
  // Named in variables, since the hosted service would pack them in, and they are larger than it takes.
  const [programa, idioma] = ['npm:tesseract.js@7', 'npm:@tesseract.js-data/spa@1']
  const { createWorker } = (await import(programa)).default as {
    createWorker(idioma: string, modo: number, opciones: object): Promise<Lector>
  }
  const { code, gzip, langPath } = (await import(idioma)).default
  const nuevo = await createWorker(code, 1, { langPath, gzip, cacheMethod: 'none', errorHandler: () => {} })
  // The dots that lead from a dish to its price are noise: read as letters, they take both with them.
  await nuevo.setParameters({ textord_heavy_nr: '1' })
  return nuevo
}

function cerrar(): void {
  void lector?.then((actual) => actual.terminate()).catch(() => {})
  lector = undefined
}
