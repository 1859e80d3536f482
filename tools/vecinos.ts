import { SignJWT } from 'jose'
import { WebSocket } from 'ws'
import type { Servidor } from '../server/servidor.ts'

/** Somebody who works in one of fifty other restaurants. */
export interface Vecino {
  readonly empresa: string
  readonly token: string
}

const restaurantes = 50
const porRestaurante = 20

/** The staff of the restaurants next door, who are made the first time. */
export async function vecinosDe({ base, claves }: Servidor): Promise<Vecino[]> {
  await base.ejecutar(`
    insert into companies (slug, name) select 'vecino-' || i, 'Vecino ' || i from generate_series(1, ${restaurantes}) i
      on conflict do nothing;
    insert into auth.users (email, email_confirmed_at)
      select i || '@' || c.slug || '.test', now() from companies c, generate_series(1, ${porRestaurante}) i
      where c.slug like 'vecino-%' on conflict do nothing;
    insert into profiles (user_id, company_id)
      select u.id, c.id from companies c join auth.users u on u.email like '%@' || c.slug || '.test'
      where c.slug like 'vecino-%' on conflict (user_id) do update set company_id = excluded.company_id;
    insert into user_roles (user_id, company_id, role)
      select p.user_id, p.company_id, 'admin' from profiles p join companies c on c.id = p.company_id
      where c.slug like 'vecino-%' on conflict do nothing;`)
  const personas = await base.consultar<{ id: string; empresa: string }>(
    `select p.user_id as id, p.company_id as empresa from profiles p join companies c on c.id = p.company_id
     where c.slug like 'vecino-%'`,
  )
  const firma = new TextEncoder().encode(claves.firma)
  return Promise.all(
    personas.map(async ({ id, empresa }) => ({
      empresa,
      token: await new SignJWT({ role: 'authenticated' })
        .setProtectedHeader({ alg: 'HS256' })
        .setSubject(id)
        .setExpirationTime('1h')
        .sign(firma),
    })),
  )
}

/** Listens to a table as the screens do; gives the function that ends it. */
export async function escuchar(direccion: string, { empresa, token }: Vecino, table: string) {
  const zocalo = new WebSocket(`${direccion.replace('http', 'ws')}/realtime/v1/websocket`)
  await new Promise((listo, fallo) => zocalo.once('open', listo).once('error', fallo))
  const postgres_changes = [
    { event: '*', schema: 'public', table, filter: `company_id=eq.${empresa}` },
    { event: 'DELETE', schema: 'public', table },
  ]
  const payload = { access_token: token, config: { postgres_changes } }
  zocalo.send(JSON.stringify({ topic: 'realtime:vecino', event: 'phx_join', ref: '1', payload }))
  await new Promise((listo) => zocalo.once('message', listo))
  return () => zocalo.terminate()
}
