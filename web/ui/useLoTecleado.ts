import { type FormEvent, useRef, useState } from 'react'

type Campo = HTMLInputElement | HTMLTextAreaElement

/** A PIN and what is looked for in a list are no work. */
const SIN_TRABAJO = '[type=search], [type=password], [type=checkbox], [type=radio], [type=file]'

/** What would be lost with a part of the page: the texts of its fields that say something else than before. */
export function useLoTecleado() {
  const antes = useRef(new Map<Campo, string>())
  const [hayAlgo, setHayAlgo] = useState(false)

  /** How many letters. Fields that are gone or empty again have been sent. */
  const letras = (): number =>
    [...antes.current].reduce(
      (suma, [campo, valor]) =>
        campo.isConnected && campo.value !== valor ? suma + Math.max(campo.value.length, valor.length) : suma,
      0,
    )

  /** As the `onInput` of what holds the fields. */
  function alEscribir({ target, currentTarget }: FormEvent): void {
    if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return
    // To React, a dialog that lies over this one is within it.
    if (!currentTarget.contains(target) || target.matches(SIN_TRABAJO)) return
    // React notes there what it has drawn last: what stood in the field before this letter.
    if (!antes.current.has(target)) antes.current.set(target, target.defaultValue)
    setHayAlgo(letras() > 0)
  }

  return { hayAlgo, letras, alEscribir, olvidar: () => setHayAlgo(false) }
}
