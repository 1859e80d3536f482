import { ID_PRIMERA_VISTA } from '@/core/sitio/paginaServida.ts'
import { enfocarTitulo } from '@/ui/enfocarTitulo.ts'

/**
 * Removes the first view that the server drew into the page, once the client's own is whole. What somebody has typed or
 * chosen there goes on in the fields of the same name, and what he pressed in a form is pressed then: "sin nueces" must not
 * be lost on the way.
 */
export function quitarPrimeraVista(): void {
  const vista = document.getElementById(ID_PRIMERA_VISTA)
  if (!vista) return
  const enfocado = document.activeElement as HTMLInputElement
  const lugar = comoEste(enfocado, vista).indexOf(enfocado)
  const parte = vista.querySelector(':target')
  const campos = [...vista.querySelectorAll<HTMLInputElement>('input, textarea')]
  // The stylesheet goes by this mark: blocks that move into place would otherwise do so a second time.
  document.documentElement.dataset.yaPintada = ''
  vista.remove()
  for (const campo of campos) {
    const { name, type, value, checked } = campo
    const suyo = [...document.getElementsByName(name)].find(
      (otro) => type !== 'radio' || (otro as HTMLInputElement).value === value,
    ) as HTMLInputElement | undefined
    if (!suyo) continue
    if (type !== 'radio') escribirEn(suyo, value)
    else if (checked && !suyo.checked) suyo.click()
    if (campo.form && suyo.form) pulsarLoPulsado(campo.form, suyo.form)
  }
  const suyo = comoEste(enfocado, document)[lugar]
  suyo?.focus({ preventScroll: true })
  // Whoever was led to a part of the page goes on there.
  const titulo = parte && document.getElementById(parte.id)?.querySelector('h2')
  if (titulo && !suyo) enfocarTitulo(titulo)
  const { selectionStart, selectionEnd } = enfocado
  // Whoever is mending a letter would go on behind the last one. Once the text is drawn, which moves the place, too; a field
  // for mail tells none.
  if (suyo && selectionStart != null) {
    queueMicrotask(() => suyo.setSelectionRange(selectionStart, selectionEnd))
  }
}

/** All that are called as this one: a keyboard or a screen reader would go on at the top of the page. */
function comoEste(uno: HTMLInputElement, donde: ParentNode): HTMLInputElement[] {
  const nombre = ({ name, ariaLabel, textContent }: HTMLInputElement) => [name, ariaLabel, textContent].join()
  return [...donde.querySelectorAll<HTMLInputElement>(uno.localName)].filter(
    (otro) => nombre(otro) === nombre(uno),
  )
}

/** As a person does, so that a component which keeps the text itself hears of it. */
function escribirEn(campo: HTMLInputElement, texto: string): void {
  // The browser fills in a known password by itself, and tells no page of it before somebody touches that.
  if (!texto) return
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(campo), 'value')?.set?.call(campo, texto)
  campo.dispatchEvent(new Event('input', { bubbles: true }))
}

/** `index.html` has kept them waiting. */
function pulsarLoPulsado(pintado: HTMLFormElement, suyo: HTMLFormElement): void {
  const botones = suyo.querySelectorAll('button')
  for (const [lugar, boton] of pintado.querySelectorAll('button').entries()) {
    if (!boton.ariaBusy) continue
    boton.ariaBusy = null
    // Once the form has drawn what was typed.
    setTimeout(() => botones[lugar]?.click())
  }
}
