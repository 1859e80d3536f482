/*
 * Shows a menu button and a sheet that holds the home link and the same Navegacion list as the
 * side column. One piece of state, abierta, drives both the sheet and the button's aria-expanded.
 * The list is told that it stands on a phone, so its groups start open unless the person closed
 * them.
 */
import { Menu } from 'lucide-react'
import { useState } from 'react'
import { EnlaceInicio } from '@/core/marco/EnlaceInicio.tsx'
import type { GrupoNavPos } from '@/core/marco/navegacion/gruposNavPos.ts'
import { Navegacion } from '@/core/marco/navegacion/Navegacion.tsx'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Hoja } from '@/ui/Hoja.tsx'

/** The navigation of phones: a button, and the sheet that it opens. */
export function HojaNavegacion({ grupos }: { readonly grupos: readonly GrupoNavPos[] }) {
  const [abierta, setAbierta] = useState(false)
  // Handed to the home link and to the list, so that choosing an entry also closes the sheet.
  // Without it, choosing the screen that is already open could leave the sheet standing over it.
  const cerrar = () => setAbierta(false)
  return (
    <>
      <BotonIcono
        icono={Menu}
        etiqueta="Abrir el menú"
        aria-haspopup="dialog"
        aria-expanded={abierta}
        onClick={() => setAbierta(true)}
      />
      <Hoja
        abierta={abierta}
        onCambio={setAbierta}
        titulo="Menú"
        className="sobre-oscuro w-72 bg-sidebar text-sidebar-foreground"
      >
        <div className="flex h-14 items-center pr-16 pl-6">
          <EnlaceInicio onDark alElegir={cerrar} />
          <BotonCerrar
            aria-label="Cerrar el menú"
            className="top-1.5 text-inherit hover:bg-sidebar-accent hover:text-sidebar-accent-foreground"
          />
        </div>
        <nav aria-label="Principal" className="flex min-h-0 flex-1 flex-col pb-[env(safe-area-inset-bottom)]">
          <Navegacion grupos={grupos} enTelefono alElegir={cerrar} />
        </nav>
      </Hoja>
    </>
  )
}
