import { type ComponentProps, type MouseEvent, useState } from 'react'

type PropsDeBoton = ComponentProps<'button'>

/**
 * For a button that cannot always be pressed. The browser takes the focus from what gets disabled, also where the button's
 * own press did that, and whoever has no mouse would begin again at the top of the page: so it keeps the focus, and only
 * ignores what is pressed. Its looks go by `aria-disabled`.
 */
export function useDeshabilitado({
  disabled = false,
  onClick,
  onFocus,
  onBlur,
  ...resto
}: PropsDeBoton): PropsDeBoton {
  const [enfocado, setEnfocado] = useState(false)
  return {
    ...resto,
    disabled: disabled && !enfocado,
    // Whoever takes no press for a moment only says so himself.
    'aria-disabled': disabled || resto['aria-disabled'] || undefined,
    onClick: disabled ? ignorar : onClick,
    onFocus: (evento) => {
      setEnfocado(true)
      onFocus?.(evento)
    },
    onBlur: (evento) => {
      setEnfocado(false)
      onBlur?.(evento)
    },
  }
}

/** Also what a press does by itself: sending the form, or pressing what lies around the button. */
function ignorar(evento: MouseEvent): void {
  evento.preventDefault()
  evento.stopPropagation()
}
