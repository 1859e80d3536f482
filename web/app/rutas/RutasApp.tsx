import { type ReactNode, Suspense } from 'react'
import { Navigate, Outlet, Route, Routes } from 'react-router'
import { AvisoCorreoTrunco } from '@/app/rutas/AvisoCorreoTrunco.tsx'
import { PaginaNoEncontrada } from '@/app/rutas/PaginaNoEncontrada.tsx'
import { precargarPantalla } from '@/app/rutas/precargarPantalla.ts'
import { RoleGuard } from '@/app/rutas/RoleGuard.tsx'
import { RUTAS_DEL_PERSONAL } from '@/app/rutas/rutasDelPersonal.ts'
import { RUTAS_DEL_SITIO } from '@/app/rutas/rutasDelSitio.ts'
import { ServiceWorkerPos } from '@/app/trabajador/ServiceWorkerPos.tsx'
import { TenantProvider } from '@/core/empresa/TenantProvider.tsx'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { AuthProvider } from '@/core/sesion/AuthProvider.tsx'
import { BranchProvider } from '@/core/sucursal/BranchProvider.tsx'
import { CartProvider } from '@/site/CartProvider.tsx'
import { ConsumerLayout } from '@/site/ConsumerLayout.tsx'
import { CustomerProvider } from '@/site/CustomerProvider.tsx'
import { LimiteErrorPagina } from '@/site/marco/LimiteErrorPagina.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

const Cuenta = cargaPerezosa(() => import('@/ordering/Cuenta.tsx'))
const SeguirPedido = cargaPerezosa(() => import('@/ordering/SeguirPedido.tsx'))
const EstadoPedido = cargaPerezosa(() => import('@/ordering/EstadoPedido.tsx'))
const Restablecer = cargaPerezosa(() => import('@/core/sesion/Restablecer.tsx'))
/** The samples are not in the built client: there the condition is false, and the import goes with it. */
const Muestra = import.meta.env.DEV && cargaPerezosa(() => import('@/app/muestra/Muestra.tsx'))

const precargarPedido = () => precargarPantalla('/checkout')

/** Every path of a restaurant's host, the public site's and the staff's. */
export function RutasApp() {
  return (
    <Proveedores>
      <Routes>
        <Route element={<ConsumerLayout precargarPedido={precargarPedido} />}>
          <Route path="/entrar" element={<Cuenta mode="login" />} />
          <Route path="/registro" element={<Cuenta mode="register" />} />
          {RUTAS_DEL_SITIO.map(({ path, Pantalla }) => (
            <Route key={path} path={path} element={<Pantalla />} />
          ))}
        </Route>
        <Route
          element={
            <LimiteErrorPagina className="grid min-h-dvh content-center">
              <Outlet />
            </LimiteErrorPagina>
          }
        >
          <Route path="/seguir/:token?" element={<SeguirPedido />} />
          <Route path="/p/:token?" element={<EstadoPedido />} />
        </Route>
        <Route path="/restablecer" element={<Restablecer />} />
        {/* What the settings tell people to type on a kitchen's tablet. */}
        <Route path="/cocina" element={<Navigate to="/pos/cocina" replace />} />

        {RUTAS_DEL_PERSONAL.map(
          ({ path, roles, paraTodas, conCerradas, sinSucursal, Pantalla, Antesala }) => (
            <Route
              key={path}
              path={path}
              element={
                roles ? (
                  <RoleGuard
                    allowedRoles={roles}
                    paraTodas={paraTodas}
                    conCerradas={conCerradas}
                    sinSucursal={sinSucursal}
                  >
                    <Antesala>
                      <Pantalla />
                    </Antesala>
                  </RoleGuard>
                ) : (
                  <Pantalla />
                )
              }
            />
          ),
        )}
        {Muestra && <Route path="/pos/_ui" element={<Muestra />} />}
        <Route path="*" element={<PaginaNoEncontrada />} />
      </Routes>
    </Proveedores>
  )
}

function Proveedores({ children }: { readonly children: ReactNode }) {
  return (
    <AuthProvider>
      <ServiceWorkerPos />
      <TenantProvider>
        <AvisoCorreoTrunco />
        <BranchProvider>
          <CartProvider>
            <CustomerProvider>
              <Suspense fallback={<PaginaCargando />}>{children}</Suspense>
            </CustomerProvider>
          </CartProvider>
        </BranchProvider>
      </TenantProvider>
    </AuthProvider>
  )
}
