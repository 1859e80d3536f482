import { type ComponentProps, useLayoutEffect, useRef } from 'react'

/**
 * Fields that take nothing while their form is sent. The browser takes the focus from what gets disabled: whoever pressed
 * Enter in one of them has it again afterwards, unless something else has it by then.
 */
export function ConjuntoCampos({ disabled, ...resto }: ComponentProps<'fieldset'>) {
  const campos = useRef<HTMLFieldSetElement>(null)
  const dejado = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const { activeElement: enfocado, body } = document
    if (disabled) {
      const esSuyo = enfocado instanceof HTMLElement && campos.current?.contains(enfocado)
      dejado.current = esSuyo ? enfocado : null
    } else if (enfocado === body) {
      dejado.current?.focus({ preventScroll: true })
    }
  }, [disabled])
  return <fieldset ref={campos} disabled={disabled} {...resto} />
}
