/*
 * Looks a caller up by phone number and shows one of three things: nothing yet, the customer found
 * with a button to go on, or a form to register somebody new. The number and the result belong to
 * the parent and come back as props; only the busy flags and the registration fields are kept
 * here. Search and registration both report through `onQuien`, so a customer just registered is
 * shown like one who was found.
 */
import { ArrowRight, Search } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, formatearTelefono, siEsDeFuera, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { buscarQuienLlama, registrarQuienLlama } from '@/service/callcenter/datosDeLlamada.ts'
import type { QuienLlama } from '@/service/callcenter/Llamada.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/**
 * The period is put in only when `siEsDeFuera` has something to add; otherwise the first part
 * stands alone.
 */
const faltaTelefono = (telefono: string) =>
  [`Ingresa un teléfono de ${largoTelefono()} dígitos`, siEsDeFuera(telefono)].filter(Boolean).join('.')
/**
 * The number is reduced by `telefonoDiezDigitos` before it is judged, the same form in which
 * Llamada.ts compares two numbers.
 */
const esTelefonoCompleto = (telefono: string) => esTelefono(telefonoDiezDigitos(telefono))

interface PasoClienteProps {
  readonly telefono: string
  readonly onTelefono: (telefono: string) => void
  readonly quien: QuienLlama
  readonly onQuien: (quien: QuienLlama) => void
  readonly onContinuar: () => void
}

/** Finds whoever is on the line by their number, or takes them down. */
export function PasoCliente({ telefono, onTelefono, quien, onQuien, onContinuar }: PasoClienteProps) {
  const [buscando, buscarClientePorTelefono] = useTarea(async (evento: FormEvent) => {
    evento.preventDefault()
    // Enter in the field can submit again while a search is running; the second one is dropped.
    if (buscando) return
    if (!esTelefonoCompleto(telefono)) return avisar.error(faltaTelefono(telefono))
    // Clears the last result before asking. If the search then fails, no earlier customer is left
    // on screen with a "Continuar" button.
    onQuien({ tipo: 'porBuscar' })
    try {
      // The search uses the number as it was on submit, while the field can still be edited.
      // `cambiarQuienLlama` turns a customer whose phone no longer matches back into 'porBuscar'.
      onQuien(await buscarQuienLlama(telefono))
    } catch (causa) {
      // A failed search is not reported as 'noEncontrado': that would open the registration form
      // for somebody who may already be a customer.
      console.error('Error searching customer:', causa)
      avisar.error('No se pudo buscar el cliente', { descripcion: 'Revisa tu conexión e intenta de nuevo.' })
    }
  })

  return (
    <Tarjeta className="mx-auto grid max-w-2xl gap-5">
      <form onSubmit={buscarClientePorTelefono}>
        <Campo etiqueta="Teléfono del cliente">
          <div className="flex flex-wrap gap-2">
            <Entrada
              autoFocus
              aria-label="Teléfono del cliente"
              type="tel"
              autoComplete="off"
              placeholder={`${largoTelefono()} dígitos`}
              value={telefono}
              onChange={({ target }) => onTelefono(target.value)}
              className="h-13 w-auto min-w-40 flex-1 text-xl tabular-nums sm:text-xl"
            />
            <Button type="submit" size="lg" ocupado={buscando}>
              {!buscando && <Search aria-hidden />}
              Buscar
            </Button>
          </div>
        </Campo>
      </form>
      {quien.tipo === 'cliente' && (
        <>
          <section aria-label="Cliente" className="grid gap-1 rounded-xl bg-muted p-4">
            <p className="text-lg font-semibold">{quien.cliente.name}</p>
            <p className="text-sm break-words text-muted-foreground tabular-nums">
              {[formatearTelefono(quien.cliente.phone), quien.cliente.email].filter(Boolean).join(' · ')}
            </p>
            <p className="text-sm text-muted-foreground">
              {quien.direcciones.length} dirección(es) guardada(s)
            </p>
          </section>
          {/* The button has the focus: one more Enter, and the call goes on. */}
          <Button size="lg" autoFocus onClick={onContinuar} className="sm:justify-self-end">
            Continuar
            <ArrowRight aria-hidden />
          </Button>
        </>
      )}
      {quien.tipo === 'noEncontrado' && <RegistroCliente telefono={telefono} onRegistrado={onQuien} />}
    </Tarjeta>
  )
}

interface RegistroClienteProps {
  readonly telefono: string
  readonly onRegistrado: (quien: QuienLlama) => void
}

/**
 * Mounted only while the result is 'noEncontrado', so a new search takes the form away along with
 * the name and email typed into it.
 */
function RegistroCliente({ telefono, onRegistrado }: RegistroClienteProps) {
  const [nombre, setNombre] = useState('')
  const [correo, setCorreo] = useState('')
  const [registrando, setRegistrando] = useState(false)

  async function registrarClienteLlamada(evento: FormEvent): Promise<void> {
    evento.preventDefault()
    if (registrando) return
    // The number may have been changed since it was searched for; a piece of one belongs to anybody.
    if (!esTelefonoCompleto(telefono)) return avisar.error(faltaTelefono(telefono))
    // The form is `noValidate`, so the required name is checked here, and one of nothing but
    // spaces is refused. The email is passed on as typed.
    if (!nombre.trim()) return avisar.error('Escribe el nombre del cliente')
    setRegistrando(true)
    try {
      onRegistrado(await registrarQuienLlama({ telefono, nombre, correo }))
      avisar.exito('Cliente registrado')
    } catch (causa) {
      // Only a failure puts the flag back, so that the agent can try again with the fields still
      // filled in. After a success the form leaves the screen as soon as the result is a customer.
      setRegistrando(false)
      avisar.error(`No se pudo registrar: ${mensajeDeError(causa)}`)
    }
  }

  return (
    <form
      noValidate
      aria-label="Registrar cliente"
      onSubmit={registrarClienteLlamada}
      className="grid gap-4 rounded-xl border border-warning/40 bg-warning/8 p-4"
    >
      <p className="font-medium">Cliente no encontrado. Regístralo:</p>
      <Campo etiqueta="Nombre del cliente *">
        <Entrada
          autoFocus
          autoComplete="off"
          value={nombre}
          onChange={({ target }) => setNombre(target.value)}
        />
      </Campo>
      <Campo etiqueta="Correo (opcional, para promociones)">
        <Entrada
          type="email"
          autoComplete="off"
          value={correo}
          onChange={({ target }) => setCorreo(target.value)}
        />
      </Campo>
      <Button type="submit" ocupado={registrando} className="sm:justify-self-start">
        Registrar cliente
      </Button>
    </form>
  )
}
