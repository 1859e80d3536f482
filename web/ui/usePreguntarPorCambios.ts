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

interface AlPerderlos {
  readonly preguntar?: () => Promise<boolean>
  /** Takes them, after a yes, out of a form that would otherwise keep them for the next time. */
  readonly descartar?: () => void
}

/** While the page holds changes that are not saved, neither a link, a reload nor the phone's back button takes them unasked. */
export function usePreguntarPorCambios(
  hayCambios: boolean,
  { preguntar = salirSinGuardar, descartar }: AlPerderlos = {},
): void {
  usePreguntarAlRecargar(hayCambios)
  usePreguntarAlSalir(hayCambios, preguntar, descartar)
}
