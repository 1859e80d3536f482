/*
 * Shows the form fields with help, with an error, disabled and filled, followed by a calendar with
 * a range already marked. Most fields keep their own text through a default value; the size, the
 * tick and the search are held here.
 */
import { useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { Calendario } from '@/ui/Calendario.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { Selector } from '@/ui/Selector.tsx'

/**
 * The const assertion keeps the three values as literals, and the state below takes its type from
 * them. A size added here is therefore accepted there without a second list to maintain.
 */
const TAMANOS = [
  { valor: 'chico', etiqueta: 'Chico' },
  { valor: 'mediano', etiqueta: 'Mediano' },
  { valor: 'grande', etiqueta: 'Grande, para compartir entre toda la mesa' },
] as const

export function MuestraCampos() {
  // Without a first value this is undefined, so the selector opens on its placeholder rather than
  // on a size.
  const [tamano, setTamano] = useState<(typeof TAMANOS)[number]['valor']>()
  // One value feeds both the first checkbox and the switch, so moving either moves the other. The
  // disabled checkbox stays at false and has a handler that does nothing.
  const [marcada, setMarcada] = useState(true)
  // Starts with a word in it, so the search field is seen filled rather than with its placeholder.
  const [busqueda, setBusqueda] = useState('pozole')
  // Months count from zero in a Date, so 4 is May: the range runs from 11 to 19 May 2027, and the
  // days after the 27th are disabled. The range and the month are fixed, which keeps the sample
  // the same on any day; only today's date is read from the clock.
  return (
    <Apartado titulo="Campos">
      <div className="grid items-start gap-5 sm:grid-cols-2 lg:grid-cols-3">
        <Campo etiqueta="Nombre">
          <Entrada placeholder="Tacos al pastor" />
        </Campo>
        <Campo etiqueta="Precio" ayuda="Con impuestos.">
          <Entrada inputMode="decimal" defaultValue="89.00" />
        </Campo>
        <Campo etiqueta="Correo" error="Le falta la arroba. Revísalo y vuelve a guardar.">
          <Entrada defaultValue="ana.demo.test" />
        </Campo>
        <Campo etiqueta="Sucursal" ayuda="Solo la cambia un administrador.">
          <Entrada disabled defaultValue="Roma Norte" />
        </Campo>
        <Campo etiqueta="Búsqueda">
          <EntradaBusqueda placeholder="Buscar un platillo…" valor={busqueda} onCambio={setBusqueda} />
        </Campo>
        <Campo etiqueta="Contraseña">
          <EntradaClave defaultValue="secreta" />
        </Campo>
        <Campo etiqueta="Tamaño">
          <Selector valor={tamano} onCambio={setTamano} opciones={TAMANOS} placeholder="Elige uno" />
        </Campo>
        <Campo etiqueta="Notas para la cocina">
          <AreaTexto placeholder="Sin cebolla, la salsa aparte" />
        </Campo>
        <div className="grid gap-1">
          <Casilla valor={marcada} onCambio={setMarcada}>
            Disponible para llevar
          </Casilla>
          <Casilla valor={false} onCambio={() => {}} disabled>
            Fuera de temporada
          </Casilla>
          <Campo etiqueta="Pedidos en línea" className="flex min-h-11 items-center justify-between">
            <Interruptor valor={marcada} onCambio={setMarcada} />
          </Campo>
        </div>
      </div>
      <Calendario
        hoy={fechaHoyEnZona()}
        mode="range"
        defaultMonth={new Date(2027, 4)}
        selected={{ from: new Date(2027, 4, 11), to: new Date(2027, 4, 19) }}
        disabled={{ after: new Date(2027, 4, 27) }}
      />
    </Apartado>
  )
}
