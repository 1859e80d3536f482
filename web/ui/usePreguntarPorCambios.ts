import { confirmar } from '@/ui/confirmar.tsx'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { usePreguntarAlSalir } from '@/ui/usePreguntarAlSalir.ts'

/** While a form holds changes that are not saved, neither a reload nor the phone's back button takes them unasked. */
export function usePreguntarPorCambios(hayCambios: boolean): void {
  usePreguntarAlRecargar(hayCambios)
  usePreguntarAlSalir(hayCambios, () =>
    confirmar({
      titulo: '¿Salir sin guardar?',
      texto: 'Lo que cambiaste aquí se pierde.',
      accion: 'Salir',
      regreso: 'Seguir aquí',
      destructiva: true,
    }),
  )
}
