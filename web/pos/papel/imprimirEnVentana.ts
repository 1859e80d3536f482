import { ANCHO } from '@/pos/papel/columnas.ts'

const ANTES_DE_IMPRIMIR_MS = 500
const CIERRE_MS = 10_000

export interface LineaDePapel {
  readonly texto: string
  readonly estilo?: 'negrita' | 'nota'
}

/**
 * Prints lines of 32 columns through the system's print dialog, on paper of 58 mm. A browser that refuses the window
 * says so itself.
 */
export function imprimirEnVentana(titulo: string, lineas: readonly (string | LineaDePapel)[]): void {
  const ventana = window.open('', '_blank', 'width=400,height=600')
  if (!ventana) return
  const { document: pagina } = ventana
  pagina.title = titulo
  const estilo = pagina.createElement('style')
  // Wider than the paper, and made smaller by the browser: broken to fit it, lines would part from their amounts.
  estilo.textContent = `@page { size: 58mm 120mm; margin: 0 }
    body { margin: 0; padding: 3mm; width: ${ANCHO}ch; white-space: pre;
      background: #fff; color: #000; font: 12px/1.3 'Courier New', monospace }
    .negrita { font-weight: bold }
    .nota { color: #00f; font-style: italic; white-space: pre-wrap; overflow-wrap: anywhere }`
  pagina.head.append(estilo)
  // Lines are added as text, never as markup: names and notes come from outside.
  for (const linea of lineas) {
    const { texto, estilo: clase = '' } = typeof linea === 'string' ? { texto: linea } : linea
    const renglon = pagina.createElement('div')
    renglon.className = clase
    renglon.textContent = texto
    pagina.body.append(renglon)
  }

  setTimeout(() => {
    ventana.focus()
    ventana.print()
  }, ANTES_DE_IMPRIMIR_MS)
  ventana.addEventListener('afterprint', () => ventana.close())
  setTimeout(() => ventana.close(), CIERRE_MS)
}
