const CONTROLES = ':is(button, input, select, textarea):not([disabled]), a[href]'
/** Controls that use the arrow keys themselves: a text moves its cursor, a chooser opens. */
const ESCRIBEN = 'input, select, textarea'
const ABREN = 'select, textarea, [role="combobox"], [aria-haspopup]'

/**
 * The `ref` of a list of things to press: the Tab key stops at it once, and the arrows lead to the others. Forty open
 * accounts would otherwise be forty stops on the way to what stands after them.
 */
export function unaParada(lista: HTMLElement | null) {
  if (!lista) return
  let actual: HTMLElement | undefined
  const controles = () => [...lista.querySelectorAll<HTMLElement>(CONTROLES)]
  const aLaVista = (uno: HTMLElement) => uno.checkVisibility()

  function repartir(): void {
    const todos = controles()
    if (!actual || !todos.includes(actual) || !aLaVista(actual)) actual = todos.find(aLaVista)
    for (const uno of todos) {
      const parada = uno === actual ? 0 : -1
      if (uno.tabIndex !== parada) uno.tabIndex = parada
    }
  }
  function alEnfocar({ target }: FocusEvent): void {
    if (!(target instanceof HTMLElement) || !target.matches(CONTROLES)) return
    actual = target
    repartir()
  }
  function alTeclear(evento: KeyboardEvent): void {
    const { target, key } = evento
    if (!(target instanceof HTMLElement) || evento.ctrlKey || evento.metaKey || evento.altKey) return
    if (target.matches(/^Arrow(Up|Down)$/.test(key) ? ABREN : ESCRIBEN)) return
    const todos = controles().filter(aLaVista)
    const destino = todos[destinoDeFlecha(key, todos.indexOf(target), todos)]
    if (!destino) return
    evento.preventDefault()
    destino.focus()
  }

  // A control may be added, removed or disabled while the list stays.
  const vigia = new MutationObserver(repartir)
  vigia.observe(lista, { childList: true, subtree: true, attributeFilter: ['disabled'] })
  repartir()
  lista.addEventListener('focusin', alEnfocar)
  lista.addEventListener('keydown', alTeclear)
  return () => {
    vigia.disconnect()
    lista.removeEventListener('focusin', alEnfocar)
    lista.removeEventListener('keydown', alTeclear)
  }
}

/** Left and right follow the order in which the controls are read, up and down lead to what stands nearest there. */
function destinoDeFlecha(tecla: string, lugar: number, controles: readonly HTMLElement[]): number {
  switch (tecla) {
    case 'ArrowRight':
      return lugar + 1
    case 'ArrowLeft':
      return lugar - 1
    case 'ArrowDown':
    case 'ArrowUp':
      return masCercano(
        controles.map((uno) => uno.getBoundingClientRect()),
        lugar,
        tecla === 'ArrowDown',
      )
    case 'Home':
      return 0
    case 'End':
      return controles.length - 1
    default:
      return -1
  }
}

/** The place of the nearest below or above, rather in the same column than in the next row; -1 when there is none. */
function masCercano(cajas: readonly DOMRect[], lugar: number, abajo: boolean): number {
  const desde = cajas[lugar]
  if (!desde) return -1
  const lejania = cajas.map((caja) => {
    const alto = abajo ? caja.top - desde.bottom : desde.top - caja.bottom
    const alLado = Math.max(0, caja.left - desde.right, desde.left - caja.right)
    const centros = Math.abs(caja.left + caja.right - desde.left - desde.right)
    // Rounding lets neighbours overlap by a part of a pixel.
    return alto > -1 ? alto + 2 * alLado + centros / 1000 : Number.POSITIVE_INFINITY
  })
  const menor = Math.min(...lejania)
  return Number.isFinite(menor) ? lejania.indexOf(menor) : -1
}
