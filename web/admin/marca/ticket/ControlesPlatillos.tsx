/*
 * Two independent switches for what is printed with the dishes, their notes and their unit price;
 * each passes its new value to cambiar under its own key, and the other keeps its setting.
 */
import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { InterruptorConDetalle } from '@/admin/marca/ticket/InterruptorConDetalle.tsx'

export function ControlesPlatillos({ valor, cambiar }: ControlesDeSeccion<'platillos'>) {
  return (
    <>
      <InterruptorConDetalle
        etiqueta="Notas de cada platillo"
        ayuda="Ej. “sin cebolla”."
        valor={valor.notas}
        onCambio={(notas) => cambiar({ notas })}
      />
      <InterruptorConDetalle
        etiqueta="Precio unitario"
        ayuda="Debajo de los platillos con más de una pieza."
        valor={valor.precioUnitario}
        onCambio={(precioUnitario) => cambiar({ precioUnitario })}
      />
    </>
  )
}
