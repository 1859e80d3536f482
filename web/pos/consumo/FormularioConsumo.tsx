/*
 * Gathers a kind, a person, a reason and a selection of dishes, and sends them to the backend as
 * one registration. The form owns all this state and hands it to controlled children. On submit,
 * queFalta checks what was written, argumentosDeConsumo shapes it, and only a successful reply
 * empties the form. A line beside the button sums up the selection at menu price.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import {
  type Platillo,
  queFalta,
  type Seleccion,
  TIPOS_CONSUMO,
  type TipoConsumo,
} from '@/pos/consumo/consumos.ts'
import { argumentosDeConsumo, leerPlatillos } from '@/pos/consumo/datosConsumo.ts'
import { ElegirPlatillos } from '@/pos/consumo/ElegirPlatillos.tsx'
import { ElegirTipo } from '@/pos/consumo/ElegirTipo.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'
import { useTarea } from '@/ui/useTarea.ts'

/** Registers what somebody ate, was given or threw away. */
export function FormularioConsumo() {
  const { company } = useTenant()
  const { currentBranchId } = useBranch()
  const consultas = useQueryClient()
  // Marks as stale the queries whose key begins with 'consumo-registros', whatever follows in the
  // key, so that lists of records are read again.
  const enviar = useEnvioUnico(() => consultas.invalidateQueries({ queryKey: ['consumo-registros'] }))
  const [tipo, setTipo] = useState<TipoConsumo>('personal')
  const [persona, setPersona] = useState('')
  const [motivo, setMotivo] = useState('')
  const [busqueda, setBusqueda] = useState('')
  const [seleccion, setSeleccion] = useState<Seleccion>({})
  const campoPersona = useRef<HTMLInputElement>(null)
  const campoMotivo = useRef<HTMLInputElement>(null)
  // A failed refetch keeps the data read before, so the error state replaces the menu only when
  // there is none to show.
  const {
    data: platillos,
    isError,
    isFetching,
    refetch,
  } = useQuery({
    queryKey: ['consumo-productos', company?.id],
    enabled: Boolean(company),
    // The query is held back until there is a company; the empty string is there to satisfy the
    // type.
    queryFn: () => leerPlatillos(company?.id ?? ''),
  })
  // ejemploMotivo serves twice: as the placeholder of the reason, and, by being absent, as the
  // sign that the reason is optional.
  const { ejemploMotivo, persona: quien } = TIPOS_CONSUMO[tipo]
  // Looks at the amounts and not at the keys, because a dish taken back to nothing stays in the
  // selection with 0. The person's name alone does not count as a change, as it also stays after a
  // registration.
  usePreguntarPorCambios(motivo !== '' || Object.values(seleccion).some((cuantos) => cuantos > 0))

  const [registrando, registrar] = useTarea(async () => {
    // Once the form has rendered as busy, further submits are dropped.
    if (registrando) return
    if (!currentBranchId) return avisar.error('Elige una sucursal')
    const escrito = { tipo, persona, motivo, seleccion }
    const falta = queFalta(escrito)
    // The checks go in the same order as in queFalta, so the field that gets the focus is the one
    // the message speaks of. When only the dishes are missing, no field is focused.
    if (falta) {
      // On a phone the field may be a screen above the button.
      if (!persona.trim()) campoPersona.current?.focus()
      else if (ejemploMotivo && !motivo.trim()) campoMotivo.current?.focus()
      return avisar.error(falta)
    }
    const envio = await enviar('registrar_consumo_interno', argumentosDeConsumo(currentBranchId, escrito))
    // Leaves before the reset below, so that after a failure everything written is still there to
    // send again.
    if (!envio.hecho) return avisar.error(envio.mensaje)
    // The cast checks nothing at run time: these two names have to match what the backend function
    // returns.
    const { registros, valor } = envio.datos as { registros: number; valor: number }
    avisar.exito(
      `Registrado: ${registros} ${registros === 1 ? 'platillo' : 'platillos'} (${formatearMoneda(valor, 'corto')})`,
    )
    // Kind and person stay for the next record. Emptying the selection and the reason also ends
    // the question about unsaved changes.
    setSeleccion({})
    setMotivo('')
    setBusqueda('')
  })

  return (
    <Tarjeta className="p-4 md:p-5">
      <form
        className="grid gap-4"
        onSubmit={(evento) => {
          // Without this the browser would submit the form itself and load the page anew.
          evento.preventDefault()
          void registrar()
        }}
      >
        <ElegirTipo valor={tipo} onCambio={setTipo} />
        <div className="grid gap-4 sm:grid-cols-2">
          <Campo etiqueta={quien}>
            <Entrada
              ref={campoPersona}
              placeholder="Nombre"
              value={persona}
              onChange={(evento) => setPersona(evento.target.value)}
            />
          </Campo>
          <Campo etiqueta={`Motivo ${ejemploMotivo ? '' : '(opcional)'}`}>
            <Entrada
              ref={campoMotivo}
              placeholder={ejemploMotivo}
              value={motivo}
              onChange={(evento) => setMotivo(evento.target.value)}
            />
          </Campo>
        </div>
        {isError && !platillos ? (
          <EstadoFallido
            titulo="No se pudieron leer los platillos"
            onReintentar={refetch}
            reintentando={isFetching}
          />
        ) : (
          <ElegirPlatillos
            platillos={platillos}
            busqueda={busqueda}
            onBusqueda={setBusqueda}
            seleccion={seleccion}
            onSeleccion={setSeleccion}
          />
        )}
        <div className="flex flex-wrap items-center justify-end gap-3">
          <Elegidos platillos={platillos ?? []} seleccion={seleccion} />
          <Button type="submit" size="lg" ocupado={registrando} className="max-sm:w-full">
            Registrar
          </Button>
        </div>
      </form>
    </Tarjeta>
  )
}

interface ElegidosProps {
  readonly platillos: readonly Platillo[]
  readonly seleccion: Seleccion
}

function Elegidos({ platillos, seleccion }: ElegidosProps) {
  // Goes through the whole menu and not the search results, so chosen dishes that the search hides
  // are still named, in the order of the menu.
  const elegidos = platillos.flatMap((platillo) => {
    const cuantos = seleccion[platillo.id] ?? 0
    return cuantos > 0 ? [{ ...platillo, cuantos }] : []
  })
  if (elegidos.length === 0) return null
  // Adds price times amount: 2 dishes at 45 and 1 at 30 make 120. This is only for display; the
  // message after registering uses the value from the backend.
  const total = elegidos.reduce((suma, { price, cuantos }) => suma + price * cuantos, 0)
  return (
    <p className="min-w-48 flex-1 text-sm text-pretty">
      {elegidos.map(({ name, cuantos }) => `${cuantos}× ${name}`).join(', ')}
      {' · '}
      <span className="font-semibold tabular-nums">{formatearMoneda(total, 'corto')}</span> a precio de menú
    </p>
  )
}
