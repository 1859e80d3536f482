import { useState } from 'react'

const texto = (datos: unknown) => JSON.stringify(datos)

/**
 * A copy to edit of what is stored. While nothing in it is changed it follows what is stored; changes stay when the
 * record is read again in the middle of them.
 */
export function useEdicion<Datos>(registro: Datos) {
  const [leido, setLeido] = useState(registro)
  const [guardado, setGuardado] = useState(registro)
  const [editado, setEditado] = useState(registro)
  const hayCambios = texto(editado) !== texto(guardado)
  if (texto(leido) !== texto(registro)) {
    setLeido(registro)
    setGuardado(registro)
    if (!hayCambios) setEditado(registro)
  }

  return {
    editado,
    hayCambios,
    editar: setEditado,
    descartar: () => setEditado(guardado),
    /** `enviado` was stored, and reads `nuevo` now. What was typed while it was on its way is still to be saved. */
    alGuardar: (enviado: Datos, nuevo: Datos) => {
      setGuardado(nuevo)
      setEditado((actual) => (texto(actual) === texto(enviado) ? nuevo : actual))
    },
  }
}
