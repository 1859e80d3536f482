import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Page, test } from '@playwright/test'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import type { Database } from '../../web/core/backend/esquema.ts'
import type { Rol } from '../../web/core/sesion/Rol.ts'

const CLAVE = 'clave-de-recorrido'

type Tablas = Database['public']['Tables']
/** The typed schema for the service role, which may write every column. */
interface SinLimites {
  public: Omit<Database['public'], 'Tables'> & {
    Tables: {
      [Tabla in keyof Tablas]: Omit<Tablas[Tabla], 'Insert' | 'Update'> & {
        Insert: Partial<Tablas[Tabla]['Row']>
        Update: Partial<Tablas[Tabla]['Row']>
      }
    }
  }
}

/** Where a restaurant's pages are served; without a name, the backend itself. */
function direccion(slug?: string): string {
  const { port } = new URL(test.info().project.use.baseURL ?? '')
  return `http://${slug ? `${slug}.localhost` : '127.0.0.1'}:${port}`
}

function abrirBackend<Esquema = Database>(clave: 'servicio' | 'publica'): SupabaseClient<Esquema> {
  const claves = readFileSync(join(process.env.DATOS_DE_RECORRIDOS ?? '', 'claves.json'), 'utf8')
  return createClient<Esquema>(direccion(), JSON.parse(claves)[clave], { auth: { persistSession: false } })
}

/** A restaurant that belongs to one journey alone: whatever others do meanwhile, its figures stay. */
export async function abrirRestaurante() {
  /** The backend with every right, to set up what a journey finds and to read what it left behind. */
  const backend = abrirBackend<SinLimites>('servicio')
  const slug = `recorrido-${randomUUID().slice(0, 8)}`
  const { data: empresa } = await backend
    .from('companies')
    .insert({ slug, name: 'La Prueba', onboarding_completed_at: new Date().toISOString() })
    .select('id')
    .single()
    .throwOnError()
  const { data: sucursal } = await backend
    .from('branches')
    .insert({ company_id: empresa.id, name: 'Centro', slug: 'centro' })
    .select('id')
    .single()
    .throwOnError()
  // Open all day, since journeys run at any hour.
  await backend
    .from('business_settings')
    .update({ web_open_time: '00:00', web_close_time: '23:59' })
    .eq('branch_id', sucursal.id)
    .throwOnError()

  /** Gives a new person a role here, and the id by which rows name that person. */
  async function contratar(
    role: Rol,
    full_name: string,
  ): Promise<{ id: string; correo: string; clave: string }> {
    const correo = `${role}-${randomUUID().slice(0, 8)}@recorrido.test`
    const { data, error } = await backend.auth.admin.createUser({
      email: correo,
      password: CLAVE,
      email_confirm: true,
    })
    if (error) throw error
    const { id } = data.user
    await backend
      .from('profiles')
      .upsert({ user_id: id, company_id: empresa.id, full_name, email: correo }, { onConflict: 'user_id' })
      .throwOnError()
    await backend.from('user_roles').insert({ user_id: id, company_id: empresa.id, role }).throwOnError()
    await backend.from('user_branches').insert({ user_id: id, branch_id: sucursal.id }).throwOnError()
    return { id, correo, clave: CLAVE }
  }

  async function abrirSesion(correo: string) {
    const suyo = abrirBackend('publica')
    const { data, error } = await suyo.auth.signInWithPassword({ email: correo, password: CLAVE })
    if (error) throw error
    return { suyo, sesion: data.session }
  }

  /** The backend with the rights of this person. */
  async function comoPersona(correo: string): Promise<SupabaseClient<Database>> {
    return (await abrirSesion(correo)).suyo
  }

  /** Opens the first screen of somebody who has signed in on this device before. */
  async function entrar(page: Page, correo: string, sitio = direccion(slug)): Promise<void> {
    const { sesion } = await abrirSesion(correo)
    // Any file of the restaurant's address gives access to what its pages store, without starting one.
    await page.goto(`${sitio}/robots.txt`)
    await page.evaluate(([clave, valor]) => localStorage.setItem(clave, valor), [
      `sb-${new URL(sitio).hostname.split('.')[0]}-auth-token`,
      JSON.stringify(sesion),
    ] as const)
    await page.goto(`${sitio}/pos`)
    await page.waitForURL(/\/pos\/./)
  }

  return {
    backend,
    sitio: direccion(slug),
    empresa: empresa.id,
    sucursal: sucursal.id,
    contratar,
    comoPersona,
    entrar,
  }
}
