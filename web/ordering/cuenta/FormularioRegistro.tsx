import type { SubmitEvent } from 'react'
import { Link } from 'react-router'
import { soloDigitos } from '@/core/texto/telefono.ts'
import { CampoClave } from '@/ordering/cuenta/CampoClave.tsx'
import { CampoTelefono } from '@/ordering/cuenta/CampoTelefono.tsx'
import { useRegistro } from '@/ordering/cuenta/useRegistro.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

const LARGO_CODIGO = 6

export function FormularioRegistro() {
  const registro = useRegistro()
  const { paso, conSms, ocupado } = registro

  function enviar(evento: SubmitEvent): void {
    evento.preventDefault()
    void registro.enviar()
  }

  const accion = !conSms
    ? 'Crear cuenta'
    : paso === 'codigo'
      ? 'Verificar y crear cuenta'
      : 'Enviar código por SMS'
  return (
    <form onSubmit={enviar} className="grid gap-5">
      {paso === 'codigo' ? <PasoCodigo registro={registro} /> : <PasoDatos registro={registro} />}
      <Button type="submit" size="lg" ocupado={ocupado}>
        {accion}
      </Button>
    </form>
  )
}

interface PasoProps {
  readonly registro: ReturnType<typeof useRegistro>
}

function PasoDatos({ registro: { datos, cambiar } }: PasoProps) {
  return (
    <>
      <Campo etiqueta="Nombre">
        <Entrada
          name="nombre"
          required
          autoComplete="name"
          placeholder="Tu nombre"
          value={datos.nombre}
          onChange={({ target }) => cambiar({ nombre: target.value })}
        />
      </Campo>
      <CampoTelefono
        name="telefono"
        etiqueta="Teléfono"
        value={datos.telefono}
        onChange={({ target }) => cambiar({ telefono: target.value })}
      />
      <Campo etiqueta="Correo electrónico">
        <Entrada
          name="correo"
          type="email"
          required
          autoComplete="email"
          placeholder="nombre@correo.com"
          value={datos.correo}
          onChange={({ target }) => cambiar({ correo: target.value })}
        />
      </Campo>
      <CampoClave
        name="clave"
        autoComplete="new-password"
        value={datos.clave}
        onChange={({ target }) => cambiar({ clave: target.value })}
      />
      <Casilla
        valor={datos.aceptaPromos}
        onCambio={(aceptaPromos) => cambiar({ aceptaPromos })}
        className="-my-1"
      >
        Quiero recibir promociones por WhatsApp, SMS y correo. Puedo darme de baja cuando quiera.
      </Casilla>
      <p className="-mt-3 text-sm text-muted-foreground">
        Qué hacemos con tus datos:{' '}
        <Link to="/privacidad" target="_blank" className="underline underline-offset-4">
          aviso de privacidad
        </Link>
      </p>
    </>
  )
}

function PasoCodigo({ registro }: PasoProps) {
  const { telefono, codigo, setCodigo, espera, ocupado, cambiarNumero, reenviar } = registro
  return (
    <>
      <p className="text-pretty">
        Te mandamos un código por SMS al <strong className="tabular-nums">{telefono}</strong>. Escríbelo para
        crear tu cuenta.
      </p>
      <Campo etiqueta="Código de 6 dígitos">
        <Entrada
          autoFocus
          required
          inputMode="numeric"
          autoComplete="one-time-code"
          placeholder="123456"
          value={codigo}
          onChange={({ target }) => setCodigo(soloDigitos(target.value).slice(0, LARGO_CODIGO))}
          className="h-14 text-center text-2xl tracking-[0.4em] tabular-nums sm:text-2xl"
        />
      </Campo>
      <div className="-my-3 flex flex-wrap justify-between gap-x-4">
        <Button variant="link" className="min-h-11 px-0" disabled={ocupado} onClick={cambiarNumero}>
          Cambiar número
        </Button>
        <Button
          variant="link"
          className="min-h-11 px-0 tabular-nums"
          disabled={espera > 0 || ocupado}
          onClick={() => void reenviar()}
        >
          {espera > 0 ? `Reenviar en ${espera} s` : 'Reenviar código'}
        </Button>
      </div>
    </>
  )
}
