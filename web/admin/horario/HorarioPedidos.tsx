/*
 * Shows the opening time, last-order time and weekdays of a branch's settings as a form and saves
 * what differs from them. The settings are first turned into a Horario, of which useEdicion keeps
 * a draft beside the saved one. Each field merges its part into the draft, and comparing the two
 * decides whether the bar with save and discard appears. Saving turns the draft back into the
 * settings' columns and hands it to guardarAjustesSucursal, but not before faltaEnHorario finds
 * nothing wrong.
 */
import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import type { GuardadoDeAjustes } from '@/admin/configuracion/useConfiguracion.ts'
import {
  esMismoHorario,
  faltaEnHorario,
  type Horario,
  pasaDeMedianoche,
} from '@/admin/horario/faltaEnHorario.ts'
import { cambiosDe } from '@/core/backend/filas.ts'
import { useEdicion } from '@/core/colecciones/useEdicion.ts'
import { SelectorDiasSemana } from '@/core/fechas/SelectorDiasSemana.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { BarraCambiosPendientes } from '@/ui/BarraCambiosPendientes.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

/**
 * Pairs the three columns with the form's names; guardar pairs them back, so a renamed column has
 * to change in both places.
 */
const horarioDe = (ajustes: AjustesPedidos): Horario => ({
  abre: ajustes.web_open_time,
  cierra: ajustes.web_close_time,
  dias: ajustes.web_schedule_days,
})

/** The hours and weekdays in which the branch takes orders from outside the house. */
export function HorarioPedidos({ ajustes, guardarAjustesSucursal, guardando, error }: GuardadoDeAjustes) {
  const { editado: horario, guardado, editar, descartar } = useEdicion(horarioDe(ajustes))
  // Merges into the draft as it is at that moment, so two changes in a row both stay.
  const cambiar = (cambios: Partial<Horario>) => editar((actual) => ({ ...actual, ...cambios }))
  // Compares by content, and the weekdays in whatever order: ticking a day off and on again moves
  // it to the end of the list, yet counts as no change.
  const hayCambios = !esMismoHorario(horario, guardado)
  const falta = faltaEnHorario(horario)

  function guardar() {
    // The bar appears for a draft with a fault too, so the fault has to stop the save here.
    if (falta) return avisar.error(falta)
    // The 'horario' given here is what guardando is compared with below, so that the bar looks
    // busy for this card's save alone.
    void guardarAjustesSucursal(
      cambiosDe(
        { web_open_time: horario.abre, web_close_time: horario.cierra, web_schedule_days: [...horario.dias] },
        ajustes,
      ),
      'horario',
      'Horario guardado',
    )
  }

  return (
    <TarjetaAjustes
      titulo="Horario de pedidos"
      descripcion="Cuándo se aceptan pedidos en el sitio, el WhatsApp y el teléfono. Es la misma regla para los tres."
    >
      <div className="grid max-w-md grid-cols-2 gap-3">
        <Campo etiqueta="Abre">
          <Entrada
            type="time"
            value={horario.abre}
            onChange={({ target }) => cambiar({ abre: target.value })}
          />
        </Campo>
        <Campo etiqueta="Último pedido">
          <Entrada
            type="time"
            value={horario.cierra}
            onChange={({ target }) => cambiar({ cierra: target.value })}
          />
        </Campo>
      </div>
      {pasaDeMedianoche(horario) && (
        <p role="status" className="text-sm text-muted-foreground">
          Se aceptan pedidos hasta las {horario.cierra} del día siguiente.
        </p>
      )}
      <div className="grid gap-1.5">
        <p aria-hidden className="text-sm font-medium">
          Días que abre
        </p>
        <SelectorDiasSemana
          aria-label="Días que abre"
          por="clave"
          valor={horario.dias}
          onCambio={(dias) => cambiar({ dias })}
        />
      </div>
      {hayCambios && falta && (
        <p role="alert" className="text-sm text-destructive">
          {falta}
        </p>
      )}
      <BarraCambiosPendientes
        visible={hayCambios}
        guardando={guardando === 'horario'}
        error={error}
        onGuardar={guardar}
        onDescartar={descartar}
      />
    </TarjetaAjustes>
  )
}
