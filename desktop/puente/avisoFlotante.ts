interface Boton {
  readonly texto: string
  readonly alPulsar: () => void
}

interface Aviso {
  readonly id: string
  readonly lado: 'left' | 'right'
  readonly mensaje: string
  readonly principal: Boton
  readonly secundario: Boton
}

const ESTILO_CUADRO: Partial<CSSStyleDeclaration> = {
  position: 'fixed',
  bottom: '16px',
  zIndex: '2147483647',
  boxSizing: 'border-box',
  maxWidth: 'min(360px, calc(100vw - 32px))',
  padding: '16px',
  border: '1px solid #d9dde5',
  borderRadius: '12px',
  background: '#fff',
  color: '#161d2c',
  boxShadow: '0 12px 32px -8px rgb(22 29 44 / 0.35)',
  font: '500 15px/1.45 Inter, system-ui, sans-serif',
}
const ESTILO_BOTON: Partial<CSSStyleDeclaration> = {
  minHeight: '44px',
  margin: '12px 8px 0 0',
  padding: '0 16px',
  border: '0',
  borderRadius: '8px',
  font: 'inherit',
  cursor: 'pointer',
}

/**
 * How long the note ignores presses. It appears over the buttons of a sale: a finger on its way to one of them would
 * reload the page and lose the sale.
 */
const SIN_OBEDECER_MS = 1_000

/**
 * A note over the page that waits until somebody has time for it. It is made of plain elements: the client below may be
 * of any version. Newer ones put their own in its place, which reads the message first and then the two buttons.
 */
export function avisoFlotante(aviso: Aviso): void {
  if (!document.body) {
    document.addEventListener('DOMContentLoaded', () => avisoFlotante(aviso), { once: true })
    return
  }
  if (document.getElementById(aviso.id)) return
  const cuadro = document.createElement('div')
  cuadro.id = aviso.id
  cuadro.setAttribute('role', 'status')
  // Property by property: a page's content policy refuses styles that are written as text.
  Object.assign(cuadro.style, ESTILO_CUADRO, { [aviso.lado]: '16px' })

  const boton = ({ texto, alPulsar }: Boton, colores: Partial<CSSStyleDeclaration>) => {
    const elemento = document.createElement('button')
    elemento.type = 'button'
    elemento.textContent = texto
    Object.assign(elemento.style, ESTILO_BOTON, colores)
    elemento.disabled = true
    setTimeout(() => {
      elemento.disabled = false
    }, SIN_OBEDECER_MS)
    elemento.addEventListener('click', () => {
      cuadro.remove()
      alPulsar()
    })
    return elemento
  }
  const mensaje = document.createElement('div')
  mensaje.textContent = aviso.mensaje
  cuadro.append(
    mensaje,
    boton(aviso.principal, { background: '#16213a', color: '#fff' }),
    boton(aviso.secundario, { background: 'transparent', color: '#161d2c' }),
  )
  document.body.append(cuadro)
}
