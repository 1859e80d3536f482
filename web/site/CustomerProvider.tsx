import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { esPantalla } from '@/core/sesion/esPantalla.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { type DatosCliente, SIN_DATOS } from '@/site/cliente/Cliente.ts'
import { ContextoCliente } from '@/site/cliente/useCustomer.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'

/** `interrumpida`: the next try may succeed. */
type Carga = 'quieta' | 'cargando' | 'interrumpida' | 'fallida'

/** Loads once, for every page, what the restaurant knows about the customer who has signed in. */
export function CustomerProvider({ children }: { readonly children: ReactNode }) {
  const { user, role, companyId, loading: iniciando, roleLoading, sinConfirmar } = useAuth()
  const { company } = useTenant()
  const usuario = esPantalla(user) ? null : (user?.id ?? null)
  // Until the role is known, a cashier would pass for a customer. Whoever works elsewhere orders here like everybody.
  const isCustomer = usuario !== null && !(role && companyId === company?.id) && !roleLoading && !sinConfirmar
  const dueno = `${company?.id} ${usuario}`
  const [datos, setDatos] = useState({ ...SIN_DATOS, de: dueno })
  const [carga, setCarga] = useState<Carga>('quieta')
  const ultima = useRef(0)

  const refresh = useCallback(async () => {
    const esta = ++ultima.current
    if (!isCustomer) {
      setDatos({ ...SIN_DATOS, de: dueno })
      setCarga('quieta')
      return
    }
    setCarga('cargando')
    try {
      const { customer, points, club, addresses } = await llamarApiCliente<DatosCliente>('me')
      if (esta !== ultima.current) return
      setDatos({
        customer: customer ?? null,
        points: points ?? null,
        club: club ?? null,
        addresses: addresses ?? [],
        de: dueno,
      })
      setCarga('quieta')
    } catch (causa) {
      if (esta !== ultima.current) return
      console.warn('me', causa)
      setCarga(esErrorTransitorio(causa as Error) ? 'interrumpida' : 'fallida')
    }
  }, [isCustomer, dueno])
  // One bad answer would hide balance, club and addresses until the page is loaded anew.
  useReintento(carga === 'interrumpida', refresh)

  useEffect(() => {
    if (!iniciando) void refresh()
  }, [iniciando, refresh])

  const valor = useMemo(() => {
    // What belongs to somebody else, or to another restaurant, is not shown for a single frame.
    const { de, ...suyos } = datos
    return {
      ...(de === dueno ? suyos : SIN_DATOS),
      isCustomer,
      loading: carga === 'cargando',
      error: carga === 'fallida' || carga === 'interrumpida',
      refresh,
    }
  }, [datos, dueno, isCustomer, carga, refresh])
  return <ContextoCliente value={valor}>{children}</ContextoCliente>
}
