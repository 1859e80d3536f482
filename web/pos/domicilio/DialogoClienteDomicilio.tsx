/*
 * Leads the cashier through finding or registering a customer by phone and then choosing or adding
 * an address, and passes the result to `onConfirm`. `useCapturaDomicilio` supplies the step, the
 * typed texts and the busy flag; `ver` turns the current step into a title, a body, a footer and
 * an action for Enter, which all share one dialog frame. Without network a single form over the
 * same texts takes the place of the steps. Picking a saved address confirms at once, while
 * searching, registering and adding go through the hook's asynchronous actions.
 */
import { Search } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useState } from 'react'
import type { Cliente } from '@/core/clientes/altaDeClientes.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { formatearTelefono, soloTelefono } from '@/core/texto/telefono.ts'
import { CampoEscrito } from '@/pos/domicilio/CampoEscrito.tsx'
import { CapturaSinInternet } from '@/pos/domicilio/CapturaSinInternet.tsx'
import type { ClienteDomicilio } from '@/pos/domicilio/ClienteDomicilio.ts'
import { domicilioGuardado } from '@/pos/domicilio/clientesGuardados.ts'
import { DireccionesGuardadas } from '@/pos/domicilio/DireccionesGuardadas.tsx'
import { useCapturaDomicilio } from '@/pos/domicilio/useCapturaDomicilio.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DialogoClienteDomicilioProps {
  readonly abierto: boolean
  /**
   * Asks the parent to clear `abierto`; nothing in here can hide the dialog.
   */
  readonly onCerrar: () => void
  /** Called with the chosen customer. The dialog does not close by itself. */
  readonly onConfirm: (cliente: ClienteDomicilio) => void
  /**
   * May change while the dialog is open.
   */
  readonly sinInternet: boolean
}

/** Finds the customer of a delivery by phone, or registers them, and has an address chosen. */
export function DialogoClienteDomicilio({ abierto, ...resto }: DialogoClienteDomicilioProps) {
  // Closing unmounts `Capturando`, so `aMano` is false again at the next opening and a form once
  // begun without network does not hold back the search.
  return abierto && <Capturando {...resto} />
}

interface Vista {
  readonly titulo: string
  readonly pie: ReactNode
  readonly cuerpo: ReactNode
  /**
   * What Enter does in this step. Absent in `select_address`, where the choice is made with
   * buttons.
   */
  readonly alSeguir?: () => Promise<void>
}

function Capturando({ onCerrar, onConfirm, sinInternet }: Omit<DialogoClienteDomicilioProps, 'abierto'>) {
  const captura = useCapturaDomicilio(onConfirm)
  const { paso, irA, escrito, escribir, ocupado } = captura
  // Set by the first change in the form without network and not unset while mounted. If the
  // network returns after one letter of the name, the form stays; if it returns before anything is
  // typed, the steps appear.
  const [aMano, setAMano] = useState(false)

  // Whoever has begun to fill in the form without network finishes it, whatever the network does meanwhile.
  if (sinInternet || aMano) {
    // Works on the same `escrito` as the steps, so a phone typed into the search before the
    // network went is already filled in here.
    return (
      <CapturaSinInternet
        escrito={escrito}
        onEscribir={(cambios) => {
          setAMano(true)
          escribir(cambios)
        }}
        onCerrar={onCerrar}
        onConfirm={onConfirm}
      />
    )
  }

  const escritura = { escrito, onEscribir: escribir }
  // Disabled while a request runs, so that nobody steps back or cancels with an answer still to
  // come.
  const izquierda = (texto: string, alPulsar: () => void) => (
    <Button variant="outline" disabled={ocupado} onClick={alPulsar}>
      {texto}
    </Button>
  )
  // `falta` tells that a required text is blank. The callers trim first, so a name of spaces only
  // keeps the button disabled.
  const seguir = (texto: string, alPulsar: () => Promise<void>, falta: boolean) => (
    <Button disabled={falta} ocupado={ocupado} onClick={() => void alPulsar()}>
      {texto}
    </Button>
  )

  // Runs at each render, so its handlers see the current step and texts. Switching on `paso.tipo`
  // narrows `paso`, which is what gives the address steps their `cliente` and `direcciones`.
  function ver(): Vista {
    switch (paso.tipo) {
      // The search button sits beside the field, so the footer only cancels. The text passes
      // through `soloTelefono` before it is stored, so its length can be compared directly: if
      // `largoTelefono()` gives 10, nine characters leave the button disabled.
      case 'phone_search':
        return {
          titulo: 'Buscar Cliente por Teléfono',
          alSeguir: captura.buscar,
          pie: izquierda('Cancelar', onCerrar),
          cuerpo: (
            <Campo
              etiqueta="Número de Teléfono"
              ayuda="Ingrese el número de teléfono para buscar o registrar un cliente."
            >
              <div className="flex flex-wrap gap-2">
                <Entrada
                  autoFocus
                  aria-label="Número de Teléfono"
                  type="tel"
                  autoComplete="off"
                  placeholder={`${largoTelefono()} dígitos`}
                  value={escrito.telefono}
                  onChange={({ target }) => escribir({ telefono: soloTelefono(target.value) })}
                  className="w-auto min-w-40 flex-1 text-lg tabular-nums sm:text-lg"
                />
                <Button
                  disabled={escrito.telefono.length < largoTelefono()}
                  ocupado={ocupado}
                  onClick={() => void captura.buscar()}
                >
                  {!ocupado && <Search aria-hidden />}
                  Buscar
                </Button>
              </div>
            </Campo>
          ),
        }
      // The phone is only displayed here; correcting it means going back to the search.
      case 'new_customer':
        return {
          titulo: 'Registrar Nuevo Cliente',
          alSeguir: captura.registrar,
          pie: (
            <>
              {izquierda('Atrás', () => irA({ tipo: 'phone_search' }))}
              {seguir('Registrar y Continuar', captura.registrar, !escrito.nombre.trim())}
            </>
          ),
          cuerpo: (
            <>
              <p className="flex items-center justify-between gap-3 rounded-xl bg-muted px-4 py-3 font-semibold tabular-nums">
                {formatearTelefono(escrito.telefono)}
                <Insignia tono="exito">Nuevo</Insignia>
              </p>
              <CampoEscrito
                {...escritura}
                campo="nombre"
                etiqueta="Nombre del Cliente *"
                placeholder="Nombre completo"
                autoFocus
              />
              <CampoEscrito
                {...escritura}
                campo="notas"
                etiqueta="Notas (opcional)"
                placeholder="Notas sobre el cliente..."
                largo
              />
            </>
          ),
        }
      // The address is already stored, so choosing it needs no request: `domicilioGuardado` joins
      // customer and address, with both ids, and the result is confirmed directly.
      case 'select_address':
        return {
          titulo: 'Seleccionar Dirección',
          pie: izquierda('Cancelar', onCerrar),
          cuerpo: (
            <>
              <DatosCliente cliente={paso.cliente} />
              <DireccionesGuardadas
                direcciones={paso.direcciones}
                onElegir={(direccion) => onConfirm(domicilioGuardado(paso.cliente, direccion))}
                onNueva={() => {
                  // Clears the address texts alone, so that a draft left from an earlier visit to
                  // the form does not come back. Phone, name and notes are not touched.
                  escribir({ direccion: '', calles: '', referencias: '' })
                  // The spread carries `cliente` and `direcciones` along, so that going back can
                  // show the list without reading it again.
                  irA({ ...paso, tipo: 'new_address' })
                }}
              />
            </>
          ),
        }
      // The left button depends on whether there is a list to return to: with two saved addresses
      // it goes back to them, with none it cancels.
      case 'new_address':
        return {
          titulo: 'Agregar Dirección',
          alSeguir: captura.agregarDireccion,
          pie: (
            <>
              {paso.direcciones.length > 0
                ? izquierda('Atrás', () => irA({ ...paso, tipo: 'select_address' }))
                : izquierda('Cancelar', onCerrar)}
              {seguir('Confirmar Dirección', captura.agregarDireccion, !escrito.direccion.trim())}
            </>
          ),
          cuerpo: (
            <>
              <DatosCliente cliente={paso.cliente} />
              <CampoEscrito
                {...escritura}
                campo="direccion"
                etiqueta="Dirección *"
                placeholder="Calle, número, colonia..."
                largo
                autoFocus
              />
              <CampoEscrito
                {...escritura}
                campo="calles"
                etiqueta="Entre calles (opcional)"
                placeholder="Ej: Entre Av. Principal y Calle 5"
              />
              <CampoEscrito
                {...escritura}
                campo="referencias"
                etiqueta="Notas de entrega (opcional)"
                placeholder="Portón negro, timbre no funciona..."
              />
            </>
          ),
        }
    }
  }

  const { titulo, pie, cuerpo, alSeguir } = ver()

  function alTeclear(evento: KeyboardEvent): void {
    // Enter keeps its usual meaning elsewhere: a new line in a text area, a press on a button.
    if (evento.key !== 'Enter' || !(evento.target instanceof HTMLInputElement)) return
    // The form has no submit handler, so the browser's own submission on Enter could load the page
    // anew.
    evento.preventDefault()
    void alSeguir?.()
  }

  // `abierto` is constant because the parent closes the dialog by unmounting it. Attempts to
  // dismiss it are ignored while a request runs.
  return (
    <Dialogo abierto onCambio={() => !ocupado && onCerrar()} titulo={titulo} pie={pie}>
      {/* The key makes a new form at each step, so that its first field takes the focus. */}
      <form key={paso.tipo} onKeyDown={alTeclear} className="grid gap-4">
        {cuerpo}
      </form>
    </Dialogo>
  )
}

/**
 * Takes name and phone from the customer record, not from the typed texts: for a customer found by
 * phone, no name need have been typed.
 */
function DatosCliente({ cliente }: { readonly cliente: Cliente }) {
  return (
    <p className="flex flex-wrap items-baseline justify-between gap-x-3 rounded-xl bg-muted px-4 py-3">
      <span className="font-semibold">{cliente.name}</span>
      <span className="text-sm text-muted-foreground tabular-nums">{formatearTelefono(cliente.phone)}</span>
    </p>
  )
}
