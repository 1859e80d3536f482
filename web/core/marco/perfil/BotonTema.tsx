import { useCambioDeTema } from '@/core/marco/perfil/useCambioDeTema.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'

/** Changes between the light and the dark colours. */
export function BotonTema() {
  const { icono, texto, cambiar } = useCambioDeTema()
  return <BotonIcono icono={icono} title={texto} etiqueta="Cambiar tema" onClick={cambiar} />
}
