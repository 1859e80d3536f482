import { confirmar } from '@/ui/confirmar.tsx'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { usePreguntarAlSalir } from '@/ui/usePreguntarAlSalir.ts'

/** What every form with something typed asks before it goes. */
export const salirSinGuardar = (): Promise<boolean> =>
  confirmar({
    titulo: '¿Salir sin guardar?',
    texto: 'Lo que cambiaste aquí se pierde.',
    accion: 'Salir',
    regreso: 'Seguir aquí',
    destructiva: true,
  })

/**
 * While a form in the page holds changes that are not saved, neither a link, a reload nor the phone's back button takes
 * them unasked. After a yes, `descartar` takes them out of a form that would otherwise keep them for the next time.
 */
export function usePreguntarPorCambios(hayCambios: boolean, descartar?: () => void): void {
  usePreguntarAlRecargar(hayCambios)
  usePreguntarAlSalir(hayCambios, salirSinGuardar, descartar)
}
