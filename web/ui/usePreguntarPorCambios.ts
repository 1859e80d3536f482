import { flushSync } from 'react-dom'
import { confirmar } from '@/ui/confirmar.tsx'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { usePreguntarAlSalir } from '@/ui/usePreguntarAlSalir.ts'

/**
 * While a form holds changes that are not saved, neither a reload nor the phone's back button takes them unasked. After
 * a yes, `descartar` takes them out of a form that would otherwise keep them for the next time.
 */
export function usePreguntarPorCambios(hayCambios: boolean, descartar?: () => void): void {
  usePreguntarAlRecargar(hayCambios)
  usePreguntarAlSalir(hayCambios, async () => {
    const seguro = await confirmar({
      titulo: '¿Salir sin guardar?',
      texto: 'Lo que cambiaste aquí se pierde.',
      accion: 'Salir',
      regreso: 'Seguir aquí',
      destructiva: true,
    })
    if (seguro && descartar) flushSync(descartar)
    return seguro
  })
}
