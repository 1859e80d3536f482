/*
 * Renders the button that opens the search dialog, as a wide bar or an icon, and listens for the
 * keyboard shortcut that toggles it. The dialog lists first the tasks and then the menu screens
 * that the role may open. Each entry carries a search text, which coincideBusqueda compares with
 * what was typed. A chosen entry hands its path up through alElegir to abrir, which closes the
 * dialog and navigates.
 */
import { CornerDownRight, Search } from 'lucide-react'
import { useEffect, useState } from 'react'
import { coincideBusqueda } from '@/core/marco/buscador/coincideBusqueda.ts'
import { tareasPorRol } from '@/core/marco/buscador/tareasBuscador.ts'
import { menuPorRol } from '@/core/marco/navegacion/menuPorRol.ts'
import { useRecorridoAbierto } from '@/core/marco/recorrido/recorrido.ts'
import { useIrA } from '@/core/marco/useIrA.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import {
  BuscadorComandos,
  Comando,
  DialogoComandos,
  GrupoComandos,
  ListaComandos,
  SinComandos,
} from '@/ui/MenuComandos.tsx'

interface BuscadorPosProps {
  readonly role: string | null
  readonly email: string | undefined
  readonly variante: 'barra' | 'icono'
}

/**
 * Only the hint on the bar depends on the platform; the listener accepts Ctrl and Meta everywhere.
 */
const ATAJO_BUSCADOR = /mac/i.test(navigator.platform) ? '⌘K' : 'Ctrl K'

/** Finds any screen or task by what the person wants to do, in their own words. */
export function BuscadorPos({ role, email, variante }: BuscadorPosProps) {
  const [abierto, setAbierto] = useState(false)
  const irA = useIrA()

  const enRecorrido = useRecorridoAbierto()
  // While the tour is open no listener is registered, so the shortcut does nothing, though the
  // button still works. The cleanup removes the old listener whenever enRecorrido changes. Each
  // mounted instance adds its own listener, so two at once would both answer.
  useEffect(() => {
    if (enRecorrido) return
    function alTeclear(evento: KeyboardEvent) {
      // With Shift or Caps Lock the key arrives as 'K', hence the lower case.
      if (evento.key.toLowerCase() !== 'k' || !(evento.ctrlKey || evento.metaKey)) return
      evento.preventDefault()
      // Holding the keys down would otherwise make the dialog flicker open and shut. Repeats are
      // dropped only after preventDefault, so the browser's own shortcut stays suppressed for them
      // too.
      if (!evento.repeat) setAbierto((estaba) => !estaba)
    }
    window.addEventListener('keydown', alTeclear)
    return () => window.removeEventListener('keydown', alTeclear)
  }, [enRecorrido])

  function abrir(path: string) {
    setAbierto(false)
    void irA(path)
  }

  return (
    <>
      {variante === 'barra' ? (
        <button
          type="button"
          aria-haspopup="dialog"
          onClick={() => setAbierto(true)}
          className="flex h-10 w-full items-center gap-3 rounded-lg border border-sidebar-border bg-sidebar-accent px-3 text-sm transition-colors hover:text-sidebar-accent-foreground pointer-coarse:h-11"
        >
          <Search aria-hidden className="size-4 shrink-0" />
          Buscar…
          <kbd className="ml-auto font-sans text-xs opacity-70">{ATAJO_BUSCADOR}</kbd>
        </button>
      ) : (
        <BotonIcono
          icono={Search}
          etiqueta="Buscar en el sistema"
          aria-haspopup="dialog"
          onClick={() => setAbierto(true)}
        />
      )}
      <DialogoComandos
        abierto={abierto}
        onCambio={setAbierto}
        titulo="Buscar en el sistema"
        filter={coincideBusqueda}
      >
        <BuscadorComandos autoFocus placeholder="¿Qué necesitas? Ej. nómina, cerrar un día, proveedores" />
        <Resultados role={role} email={email} alElegir={abrir} />
      </DialogoComandos>
    </>
  )
}

interface ResultadosProps {
  readonly role: string | null
  readonly email: string | undefined
  readonly alElegir: (path: string) => void
}

function Resultados({ role, email, alElegir }: ResultadosProps) {
  // Empty for roles other than admin and co_admin, and then the "Tareas" heading is left out.
  // Several tasks share a path, such as the two for payroll, so their key joins path and label. A
  // screen's search text includes its group: "dinero" finds Contabilidad and Reportes.
  const tareas = tareasPorRol(role)
  return (
    <ListaComandos>
      <SinComandos>Sin resultados. Prueba con otra palabra.</SinComandos>
      {tareas.length > 0 && (
        <GrupoComandos heading="Tareas">
          {tareas.map(({ label, path, palabras }) => (
            <Comando key={path + label} value={`${label} ${palabras}`} onSelect={() => alElegir(path)}>
              <CornerDownRight aria-hidden />
              {label}
            </Comando>
          ))}
        </GrupoComandos>
      )}
      {menuPorRol(role, email).map((grupo) => (
        <GrupoComandos key={grupo.label} heading={grupo.label || 'General'}>
          {grupo.items.map(({ label, path, icon: Icono }) => (
            <Comando key={path} value={`${label} ${grupo.label}`} onSelect={() => alElegir(path)}>
              <Icono aria-hidden />
              {label}
            </Comando>
          ))}
        </GrupoComandos>
      ))}
    </ListaComandos>
  )
}
