-- Accounts. The columns carry the hosted service's names, since a project's own functions read them.
-- Only the server itself reads this schema's tables: neither staff nor visitors are granted anything here.

create table auth.users (
  id uuid primary key default gen_random_uuid(),
  email text,
  encrypted_password text,
  phone text,
  raw_user_meta_data jsonb not null default '{}',
  raw_app_meta_data jsonb not null default '{}',
  email_confirmed_at timestamptz,
  last_sign_in_at timestamptz,
  banned_until timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create unique index users_email on auth.users (lower(email));
create unique index users_phone on auth.users (phone);

-- One row for each device that is signed in. Refresh tokens are derived from the session and its counter,
-- so none is stored.
create table auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  refresh_token_counter integer not null default 0,
  method text not null,
  created_at timestamptz not null default now(),
  refreshed_at timestamptz not null default now()
);
create index sessions_user on auth.sessions (user_id);

-- What the links in mails stand for. A row goes when its link is used.
create table auth.one_time_tokens (
  token_hash text primary key,
  user_id uuid not null references auth.users on delete cascade,
  token_type text not null check (token_type in ('signup', 'invite', 'magiclink', 'recovery', 'email_change')),
  new_email text check ((new_email is not null) = (token_type = 'email_change')),
  redirect_to text not null,
  created_at timestamptz not null default now()
);
create index one_time_tokens_user on auth.one_time_tokens (user_id);

-- The network addresses at which an account has been in use. What strangers do at an address, such as a restaurant's
-- own Wi-Fi, must not shut out those who work there, also after they signed out for the night.
create table auth.direcciones_conocidas (
  user_id uuid not null references auth.users on delete cascade,
  direccion text not null,  -- empty for this machine itself
  vista_at timestamptz not null default now(),
  primary key (user_id, direccion)
);

-- How often something happened under a key since the window began that ends at `hasta`. Several servers count here
-- together. Unlogged: after a crash the counting starts anew.
create unlogged table auth.limites (
  clave text primary key,
  veces integer not null,
  hasta timestamptz not null
);
create index limites_hasta on auth.limites (hasta);
