import { useState } from 'react'

/** Something that people start and wait for, and whether it still runs. */
export function useTarea<Datos extends readonly unknown[], Fin>(
  tarea: (...datos: Datos) => Promise<Fin>,
): [boolean, (...datos: Datos) => Promise<Fin>] {
  const [corren, setCorren] = useState(0)
  return [
    corren > 0,
    async (...datos) => {
      setCorren((antes) => antes + 1)
      try {
        return await tarea(...datos)
      } finally {
        setCorren((antes) => antes - 1)
      }
    },
  ]
}
