import { diaMesYAno } from '@/finance/libros/fechasDeLibros.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * Asks before something is written down for a day that its list does not show: with a wrong year it would lower the profit
 * of a month long ago, and nobody would find it again.
 */
export async function confirmarFechaAntigua(fecha: string, listadoDesde: string): Promise<boolean> {
  return (
    fecha >= listadoDesde ||
    confirmar({
      titulo: `¿Es del ${diaMesYAno(fecha)}?`,
      texto: `La lista muestra desde el ${diaMesYAno(listadoDesde)}: este registro contará en su mes, pero no se verá en ella.`,
      accion: 'Sí, registrar',
      regreso: 'Corregir la fecha',
    })
  )
}
