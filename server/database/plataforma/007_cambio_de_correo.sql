-- An account gets another address once both have agreed, the old one and the new: each is sent a link of its own.
-- Otherwise whoever finds a session open takes the account for good. Links from before that rule asked the new one alone.
delete from auth.one_time_tokens where token_type = 'email_change';
alter table auth.one_time_tokens
  add column sent_to text check ((sent_to is not null) = (token_type = 'email_change')),
  add column other_agreed boolean not null default false;
