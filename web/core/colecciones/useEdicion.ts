import { useState } from 'react'
import { conCambios, mismosDatos } from '@/core/colecciones/cambios.ts'

/** What was edited, and what stood there before. */
export interface EdicionSinGuardar<Datos> {
  readonly editado: Datos
  readonly antes: Datos
}

/**
 * A copy to edit of what is stored. What is changed in it stays when the record is read again, and all else follows the
 * record: saved as it was read first, it would undo what somebody else has stored meanwhile. It begins with `copia`, the
 * edits that an earlier page could not save.
 */
export function useEdicion<Datos extends object>(
  registro: Datos,
  copia: EdicionSinGuardar<Datos> | null = null,
) {
  const [leido, setLeido] = useState(registro)
  const [guardado, setGuardado] = useState(registro)
  const [editado, setEditado] = useState(() =>
    copia ? conCambios(registro, copia.editado, copia.antes) : registro,
  )
  const [antes, setAntes] = useState(() =>
    copia ? conCambios(registro, copia.antes, copia.editado) : registro,
  )
  const hayCambios = !mismosDatos(editado, guardado)
  if (!mismosDatos(leido, registro)) {
    setLeido(registro)
    setGuardado(registro)
    setEditado(conCambios(registro, editado, antes))
    setAntes(conCambios(registro, antes, editado))
  }

  return {
    editado,
    /** What is stored, as far as it is known here. */
    guardado,
    /** The same, but what is edited as it was before: with it one learns whether somebody else has changed it too. */
    antes,
    hayCambios,
    editar: setEditado,
    descartar: () => {
      setEditado(guardado)
      setAntes(guardado)
    },
    /** `enviado` was stored, and reads `nuevo` now. What was typed while it was on its way is still to be saved. */
    alGuardar: (enviado: Datos, nuevo: Datos) => {
      setGuardado(nuevo)
      setAntes(nuevo)
      setEditado((actual) => conCambios(nuevo, actual, enviado))
    },
  }
}
