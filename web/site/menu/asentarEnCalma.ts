import { ID_PRIMERA_VISTA } from '@/core/sitio/paginaServida.ts'

const porAsentar: HTMLElement[] = []

/**
 * The `ref` of a long part of a page that begins with `content-visibility: auto`: the browser lays out what is in sight, and the
 * rest part by part when it has time. A phone would stand still over a thousand dishes at once.
 */
export function asentarEnCalma(parte: HTMLElement | null) {
  if (!parte) return
  // As high as the server's drawing of it: whoever has gone down in that would find himself at other dishes.
  const { id = '', children = [] } = parte.parentElement ?? {}
  const pintada = document.querySelector<HTMLElement>(
    `#${ID_PRIMERA_VISTA} #${id} > :nth-child(${[...children].indexOf(parte) + 1})`,
  )
  if (pintada) parte.style.containIntrinsicHeight = `auto ${pintada.offsetHeight}px`
  if (porAsentar.push(parte) === 1) setTimeout(seguir, 500)
  return () => void porAsentar.splice(porAsentar.indexOf(parte) >>> 0, 1)
}

/**
 * Lays out at once what still waits. To be called before the page jumps to a place in it: where that lies is only guessed until
 * then, and whoever comes back from a dish would find himself at another one.
 */
export function asentarYa(): void {
  for (const parte of porAsentar.splice(0)) parte.style.contentVisibility = ''
}

function seguir(): void {
  const parte = porAsentar.shift()
  if (parte) parte.style.contentVisibility = ''
  if (porAsentar.length > 0) requestAnimationFrame(() => setTimeout(seguir, 30))
}
