import { useEffect, useState } from 'react'

/** Whether what is wrong is shown. Each time that it is asked for, the first wrong field gets the focus. */
export function useErroresALaVista(): readonly [aLaVista: boolean, mostrar: () => void] {
  const [veces, setVeces] = useState(0)
  useEffect(() => {
    if (veces > 0) enfocarError()
  }, [veces])
  return [veces > 0, () => setVeces((cuantas) => cuantas + 1)]
}

function enfocarError(): void {
  const campo = document.querySelector<HTMLElement>('main [aria-invalid="true"]')
  // Of a choice it is the first option.
  const control = campo?.querySelector<HTMLElement>('input, [role="radio"]') ?? campo
  control?.focus({ preventScroll: true })
  // What is wrong stands below its field, and a phone's last lines lie behind the bar with the button.
  const texto = document.getElementById(campo?.getAttribute('aria-describedby') ?? '')
  const aLaVista = texto ?? control
  aLaVista?.scrollIntoView({ block: 'center' })
}
