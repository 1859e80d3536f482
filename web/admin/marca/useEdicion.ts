import { useState } from 'react'

const texto = (datos: unknown) => JSON.stringify(datos)

/** What is stored now, with what was changed in `editado` since it read `antes`. */
function conCambios<Datos extends object>(registro: Datos, editado: Datos, antes: Datos): Datos {
  const datos = { ...registro }
  for (const clave of Object.keys(registro) as (keyof Datos)[]) {
    if (texto(editado[clave]) !== texto(antes[clave])) datos[clave] = editado[clave]
  }
  return datos
}

/**
 * A copy to edit of what is stored. What is changed in it stays when the record is read again, and all else follows the
 * record: saved as it was read first, it would undo what somebody else has stored meanwhile.
 */
export function useEdicion<Datos extends object>(registro: Datos) {
  const [leido, setLeido] = useState(registro)
  const [guardado, setGuardado] = useState(registro)
  const [editado, setEditado] = useState(registro)
  const hayCambios = texto(editado) !== texto(guardado)
  if (texto(leido) !== texto(registro)) {
    setLeido(registro)
    setGuardado(registro)
    setEditado(conCambios(registro, editado, guardado))
  }

  return {
    editado,
    /** What is stored, as far as it is known here. */
    guardado,
    hayCambios,
    editar: setEditado,
    descartar: () => setEditado(guardado),
    /** `enviado` was stored, and reads `nuevo` now. What was typed while it was on its way is still to be saved. */
    alGuardar: (enviado: Datos, nuevo: Datos) => {
      setGuardado(nuevo)
      setEditado((actual) => conCambios(nuevo, actual, enviado))
    },
  }
}
